import { randomUUID } from 'node:crypto';
import { closeSync, mkdirSync, openSync, writeSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { ItemOperation, ItemOperationResult, RecentWrites } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { dataDirectory } from '../../connections/settings/dataDirectory';
import { logger } from '../../logging/logger';
import { keyOfItem } from './itemKeys';

/** Browsers may take so long to write down what a page has stored. */
const KEEP_MS = 60_000;

type SaveFacts = Pick<RecentWrites, 'tablePath' | 'keyNames' | 'total'>;

/** A line of the file. The first one of a save has its facts; each write has one when it is sent, and one when it is answered. */
type Line = { save: string } & (
  | SaveFacts
  | { sent: string; key: Item }
  | { result: ItemOperationResult }
  | { failed: string }
  | { notSent: number }
);

/** A save in the journal. */
export interface NotedSave {
  /** Must come before the write is sent. */
  start(operation: ItemOperation): void;
  note(result: ItemOperationResult): void;
  /** Takes the number of writes that were never sent. */
  end(notSent?: number): void;
}

/**
 * Remembers what was written lately in a file of its own, for the case that the program or its browser ends before the
 * page has stored it. Works without the file when that cannot be written.
 */
export class WriteJournal {
  readonly #running = new Set<string>();
  #file: { path: string; descriptor: number } | undefined;
  #removal: NodeJS.Timeout | undefined;
  /** Lines that go to the file together with the next ones, or as soon as there is nothing else to do. */
  #waiting = '';

  constructor(public locate = () => join(dataDirectory(), 'recent-writes.jsonl')) {}

  begin(facts: SaveFacts): NotedSave {
    const save = randomUUID();
    this.#running.add(save);
    this.#add(() => ({ save, ...facts }));
    return {
      start: operation => {
        this.#add(() => ({ save, sent: operation.id, key: keyOfWrite(operation, facts.keyNames) }));
        this.#flush();
      },
      note: result => this.#add(() => (result.error ? { save, failed: result.id } : { save, result })),
      end: (notSent = 0) => {
        if (notSent > 0) this.#add(() => ({ save, notSent }));
        this.#flush();
        this.#running.delete(save);
        this.#removeLater();
      },
    };
  }

  /** Everything that may be news to a page that was just opened. */
  async read(): Promise<RecentWrites[]> {
    this.#flush();
    const text = await readFile(this.locate(), 'utf8').catch(() => '');
    if (text !== '') this.#removeLater();
    const lines = text.split('\n').flatMap(readLine);
    const answered = new Set(lines.flatMap(line => answeredWrite(line) ?? []));
    const saves = new Map<string, RecentWrites>();
    for (const line of lines) {
      const save = saves.get(line.save);
      if ('total' in line) {
        const { save: id, ...facts } = line;
        saves.set(id, { ...facts, isRunning: this.#running.has(id), saved: 0, failed: 0, unanswered: [], results: [] });
      } else if (save && 'result' in line) {
        save.saved = save.results.push(line.result);
      } else if (save && 'failed' in line) {
        save.failed += 1;
      } else if (save && 'notSent' in line) {
        save.failed += line.notSent;
      } else if (save && 'sent' in line && !answered.has(`${line.save} ${line.sent}`)) {
        save.unanswered.push(line.key);
      }
    }
    return [...saves.values()];
  }

  #add(describe: () => Line): void {
    clearTimeout(this.#removal);
    try {
      if (this.#waiting === '') setImmediate(() => this.#flush());
      this.#waiting += `${JSON.stringify(describe())}\n`;
    } catch (failure) {
      logger.warn('Recent writes cannot be remembered', failure);
    }
  }

  #flush(): void {
    const lines = this.#waiting;
    this.#waiting = '';
    if (lines === '') return;
    try {
      writeSync(this.#open(), lines);
    } catch (failure) {
      logger.warn('Recent writes cannot be remembered', failure);
    }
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

  #removeLater(): void {
    clearTimeout(this.#removal);
    if (this.#running.size > 0) return;
    this.#removal = setTimeout(() => {
      this.#close();
      rm(this.locate(), { force: true }).catch(failure => logger.warn('Recent writes cannot be removed', failure));
    }, KEEP_MS).unref();
  }
}

function answeredWrite(line: Line): string | undefined {
  if ('result' in line) return `${line.save} ${line.result.id}`;
  return 'failed' in line ? `${line.save} ${line.failed}` : undefined;
}

/** Of the item that the write changes, or takes away. */
function keyOfWrite({ params, keyChange }: ItemOperation, keyNames: readonly string[]): Item {
  if (keyChange) return keyChange.oldKey;
  if ('TransactItems' in params) return {};
  return 'Key' in params ? params.Key : keyOfItem(params.Item, keyNames);
}

/** Nothing for a line that was cut when the program was killed. */
function readLine(text: string): Line[] {
  try {
    return text === '' ? [] : [JSON.parse(text)];
  } catch {
    return [];
  }
}
