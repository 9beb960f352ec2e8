import { closeSync, mkdirSync, openSync, writeSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { logger } from '../../logging/logger';

/** A file of records, one on each line. Nothing fails when it cannot be written. */
export class JournalFile<Line> {
  #file: { path: string; descriptor: number } | undefined;
  /** Lines that go to the file together with the next ones, or as soon as there is nothing else to do. */
  #waiting = '';

  constructor(private readonly locate: () => string) {}

  add(line: Line): void {
    try {
      if (this.#waiting === '') setImmediate(() => this.flush());
      this.#waiting += `${JSON.stringify(line)}\n`;
    } catch (failure) {
      logger.warn('Recent writes cannot be remembered', failure);
    }
  }

  /** Survives the end of the program from now on. */
  flush(): void {
    const lines = this.#waiting;
    this.#waiting = '';
    if (lines === '') return;
    try {
      writeSync(this.#open(), lines);
    } catch (failure) {
      logger.warn('Recent writes cannot be remembered', failure);
    }
  }

  async read(): Promise<Line[]> {
    this.flush();
    const text = await readFile(this.locate(), 'utf8').catch(() => '');
    return text.split('\n').flatMap(line => readLine<Line>(line));
  }

  remove(): void {
    this.#close();
    rm(this.locate(), { force: true }).catch(failure => logger.warn('Recent writes cannot be removed', failure));
  }

  #open(): number {
    const path = this.locate();
    if (this.#file?.path !== path) {
      this.#close();
      mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
      // It holds items, as the table does.
      this.#file = { path, descriptor: openSync(path, 'a', 0o600) };
    }
    return this.#file.descriptor;
  }

  #close(): void {
    if (this.#file) closeSync(this.#file.descriptor);
    this.#file = undefined;
  }
}

/** Nothing for a line that was cut when the program was killed. */
function readLine<Line>(text: string): Line[] {
  try {
    return text === '' ? [] : [JSON.parse(text)];
  } catch {
    return [];
  }
}
