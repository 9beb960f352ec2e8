import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type {
  ItemOperation,
  ItemOperationResult,
  RecentWrites,
  TableWork,
  UndoRunNote,
} from '../../../shared/protocol/tables';
import { type Item, keyOfItem } from '../../../shared/values';
import { dataDirectory } from '../../connections/settings/dataDirectory';
import { JournalFile } from './JournalFile';
import { type JournalEntry, type JournalLine, newsInJournal, type SaveFacts } from './savesInJournal';

/** Browsers may take so long to write down what a page has stored. */
const KEEP_MS = 60_000;

/** Longer than any answer waits to be sent together with others. */
const TELL_AFTER_MS = 500;

/** A save in the journal. */
export interface NotedSave {
  /** Must come before the write is sent. */
  start(operation: ItemOperation): void;
  note(result: ItemOperationResult): void;
  end(): void;
}

export interface News {
  /** By the ids of the saves. */
  saves: Map<string, RecentWrites>;
  /** Whoever knows them knows all writes up to this number. */
  upTo: number;
  /** What has begun and is not over. */
  openWork: TableWork[];
}

/**
 * Remembers what was written lately in a file of its own, for the case that the program or its browser ends before the
 * page has stored it. Works without the file when that cannot be written.
 */
export class WriteJournal {
  readonly #file = new JournalFile<JournalLine>(() => this.locate());
  /** How many parts of a save or of other work are under way, by its id. */
  readonly #running = new Map<string, number>();
  #removal: NodeJS.Timeout | undefined;
  #lastNumber = 0;
  #toldNumber = 0;
  /** Of the page that is open; empty without one. */
  #pageId = '';
  #tell: ((upTo: number) => void) | undefined;
  #telling: NodeJS.Timeout | undefined;

  constructor(public locate = () => join(dataDirectory(), 'recent-writes.jsonl')) {}

  begin(facts: SaveFacts): NotedSave {
    const save = randomUUID();
    this.#add(save, facts);
    const { end, ...noted } = this.join(save, facts.keyNames);
    return {
      ...noted,
      end: () => {
        this.#add(save, { end: 'over' });
        end();
      },
    };
  }

  /** For a part of a save: one write of an undo of many. */
  join(save: string, keyNames: readonly string[]): NotedSave {
    this.#begin(save);
    return {
      start: operation => {
        this.#add(save, { sent: operation.id, key: keyOfWrite(operation, keyNames) });
        this.#file.flush();
      },
      note: answer => this.#add(save, { answer }),
      end: () => {
        this.#file.flush();
        this.#end(save);
      },
    };
  }

  /** Takes the beginning of an undo of many, whenever it grows, and its end. */
  noteUndo({ id, tablePath, total, isRedo, isOver }: UndoRunNote, keyNames: string[]): void {
    this.#add(id, isOver ? { end: 'over' } : { tablePath, keyNames, total, isUndo: true, isRedo });
    this.#removeLater();
  }

  /** Takes the beginning of work, and its end. */
  noteWork(work: TableWork): void {
    if (!work.isOver) this.#begin(work.id);
    this.#add(work.id, { work });
    this.#file.flush();
    if (work.isOver) this.#end(work.id);
  }

  isRunning(save: string): boolean {
    return this.#running.has(save);
  }

  /** What a page does not know that knows everything up to a number. A save that was cut off is news once. */
  async readNews(after: number): Promise<News> {
    const lines = await this.#read();
    const upTo = Math.max(after, lines.at(-1)?.number ?? 0);
    // Numbers go on behind all that were given before, also when somebody has set the clock back.
    this.#lastNumber = Math.max(this.#lastNumber, upTo);
    // In the user's own browser each page has a backend of its own. A new program tells what an earlier one has told:
    // the browser may have ended with it before it wrote that down.
    const told = lines.flatMap(line => ('told' in line && line.program === process.pid ? line.told : []));
    const saves = newsInJournal(lines, {
      after,
      told: Math.max(this.#toldNumber, ...told),
      isRunning: save => this.isRunning(save),
    });
    const works = new Map(lines.flatMap(line => ('work' in line ? [[line.save, line.work]] : [])));
    return { saves, upTo, openWork: [...works.values()].filter(({ isOver }) => !isOver) };
  }

  /** Notes that a page was told of saves which nobody will complete. */
  close(saves: readonly string[]): void {
    for (const save of saves) this.#add(save, { end: 'cut-off' });
    if (saves.length > 0) this.#removeLater();
  }

  /** Only this page can be told anything from now on, and nothing before it follows. */
  openPage(pageId: string): void {
    clearTimeout(this.#telling);
    this.#telling = undefined;
    this.#tell = undefined;
    this.#pageId = pageId;
  }

  /** What is written until the next page opens, nobody has heard. */
  endPage(): void {
    this.openPage('');
  }

  isOpen(pageId: string): boolean {
    return pageId === this.#pageId;
  }

  /** From now on tells the open page how far it knows the writes. It was told the number last. */
  follow(upTo: number, tell: (upTo: number) => void): void {
    this.#toldNumber = upTo;
    this.#tell = tell;
    this.#tellLater();
  }

  #tellLater(): void {
    if (!this.#tell || this.#telling || this.#lastNumber === this.#toldNumber) return;
    const upTo = this.#lastNumber;
    this.#telling = setTimeout(() => {
      this.#telling = undefined;
      this.#toldNumber = upTo;
      this.#file.add({ number: this.#lastNumber, save: '', told: upTo, program: process.pid });
      this.#removeLater();
      this.#tell?.(upTo);
      this.#tellLater();
    }, TELL_AFTER_MS).unref();
  }

  #begin(id: string): void {
    this.#running.set(id, (this.#running.get(id) ?? 0) + 1);
  }

  #end(id: string): void {
    const count = (this.#running.get(id) ?? 0) - 1;
    if (count > 0) this.#running.set(id, count);
    else this.#running.delete(id);
    this.#removeLater();
  }

  async #read(): Promise<JournalLine[]> {
    const lines = await this.#file.read();
    if (lines.length > 0) this.#removeLater();
    // Earlier versions did not number them.
    return lines.filter(({ number }) => number !== undefined);
  }

  #add(save: string, entry: JournalEntry): void {
    clearTimeout(this.#removal);
    this.#lastNumber = Math.max(this.#lastNumber + 1, Date.now() * 1000);
    this.#file.add({ number: this.#lastNumber, save, ...entry });
    this.#tellLater();
  }

  #removeLater(): void {
    clearTimeout(this.#removal);
    if (this.#running.size > 0) return;
    this.#removal = setTimeout(() => this.#file.remove(), KEEP_MS).unref();
  }
}

/** Of the item that the write changes, or takes away. */
function keyOfWrite({ params, keyChange }: ItemOperation, keyNames: readonly string[]): Item {
  if (keyChange) return keyChange.oldKey;
  if ('TransactItems' in params) return {};
  return 'Key' in params ? params.Key : keyOfItem(params.Item, keyNames);
}
