import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/**
 * The ids of all processes that have a text in their command line, in the order in which they were started.
 * The ids themselves tell nothing of it: the system begins again with small ones.
 */
export async function processesOf(text: string): Promise<number[]> {
  const { stdout } = await promisify(execFile)('ps', ['-eo', 'pid,args', '--sort=start_time'], { maxBuffer: 2 ** 24 });
  const lines = stdout.split('\n').filter(line => line.includes(text));
  return lines.map(line => Number.parseInt(line, 10));
}
