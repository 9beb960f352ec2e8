import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** The ids of all processes that have a text in their command line. The process that started the others comes first. */
export async function processesOf(text: string): Promise<number[]> {
  const { stdout } = await promisify(execFile)('ps', ['-eo', 'pid,args'], { maxBuffer: 2 ** 24 });
  const lines = stdout.split('\n').filter(line => line.includes(text));
  return lines.map(line => Number.parseInt(line, 10)).sort((a, b) => a - b);
}
