import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { getSystemErrorMap } from 'node:util';
import writeFileAtomic from 'write-file-atomic';

/** The files that the user chose in a dialog. A page reads and writes these and no others. */
export class ChosenFiles {
  readonly #paths = new Set<unknown>();

  add(...paths: string[]): void {
    for (const path of paths) this.#paths.add(path);
  }

  async readText(path: unknown): Promise<string> {
    const chosen = this.#check(path);
    return readFile(chosen, 'utf8').catch(error => {
      throw new Error(`"${basename(chosen)}" could not be read: ${reasonOf(error)}.`);
    });
  }

  /** The file has its old text until all of the new one is written. */
  async writeText(path: unknown, text: unknown): Promise<void> {
    const chosen = this.#check(path);
    if (typeof text !== 'string') throw new Error('Only text can be written.');
    await writeFileAtomic(chosen, text).catch(error => {
      throw new Error(`"${basename(chosen)}" could not be written: ${reasonOf(error)}.`);
    });
  }

  #check(path: unknown): string {
    if (typeof path !== 'string' || !this.#paths.has(path)) throw new Error('Choose the file in a dialog first.');
    return path;
  }
}

/** What the system says, without its codes. */
function reasonOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const errorNumber = 'errno' in error && typeof error.errno === 'number' ? error.errno : 0;
  return getSystemErrorMap().get(errorNumber)?.[1] ?? error.message;
}
