import type { ItemOperationResult, RecentWrites, TableWork } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';

export type SaveFacts = Pick<RecentWrites, 'tablePath' | 'keyNames' | 'total' | 'isUndo' | 'isRedo'>;

/** The first one of a save has its facts; each write has one when it is sent, and one when it is answered. */
export type JournalEntry =
  | SaveFacts
  | { sent: string; key: Item }
  | { answer: ItemOperationResult }
  | { end: 'over' | 'cut-off' }
  | { work: TableWork }
  /** A page has heard of everything up to a number, from the program with this process id. */
  | { told: number; program: number };

/** The numbers grow, also over a restart. */
export type JournalLine = { number: number; save: string } & JournalEntry;

interface NotedSave {
  facts: SaveFacts;
  lastNumber: number;
  /** Keys by the ids of their writes. */
  sent: Map<string, Item>;
  successes: (ItemOperationResult & { number: number })[];
  /** By the ids of their writes, as far as these were not sent again later. */
  failures: Map<string, ItemOperationResult>;
  end?: 'over' | 'cut-off';
}

interface NewsOptions {
  /** The number up to which everything is known. */
  after: number;
  /** The number up to which any page has heard of everything. */
  told: number;
  isRunning(save: string): boolean;
}

/** By the ids of the saves, what is news of them. */
export function newsInJournal(lines: readonly JournalLine[], options: NewsOptions): Map<string, RecentWrites> {
  const news = new Map<string, RecentWrites>();
  for (const [id, save] of readSaves(lines)) {
    const isRunning = options.isRunning(id);
    const isNews = save.lastNumber > options.after || isRunning || !save.end;
    if (isNews) news.set(id, { ...describe(save, options.after, isRunning), wasTold: save.lastNumber <= options.told });
  }
  return news;
}

function readSaves(lines: readonly JournalLine[]): Map<string, NotedSave> {
  const saves = new Map<string, NotedSave>();
  const failedIn = new Map<string, NotedSave>();
  for (const line of lines) {
    const { save: id, number } = line;
    const save = saves.get(id);
    if ('total' in line) {
      const { tablePath, keyNames, total, isUndo, isRedo } = line;
      const facts = { tablePath, keyNames, total, isUndo, isRedo };
      // What is added to an undo makes it larger.
      if (save) save.facts = facts;
      else saves.set(id, { facts, lastNumber: number, sent: new Map(), successes: [], failures: new Map() });
    }
    if (!save) continue;
    save.lastNumber = number;
    if ('sent' in line) {
      save.sent.set(line.sent, line.key);
      const earlier = failedIn.get(line.sent);
      if (earlier?.failures.delete(line.sent)) earlier.facts = { ...earlier.facts, total: earlier.facts.total - 1 };
    } else if ('answer' in line) {
      save.sent.delete(line.answer.id);
      if (line.answer.error) {
        save.failures.set(line.answer.id, line.answer);
        failedIn.set(line.answer.id, save);
      } else save.successes.push({ ...line.answer, number });
    } else if ('end' in line) {
      save.end = line.end;
    }
  }
  return saves;
}

function describe(save: NotedSave, after: number, isRunning: boolean): RecentWrites {
  const { facts, successes, sent } = save;
  const failures = [...save.failures.values()];
  const isOver = save.end === 'over' || successes.length + failures.length >= facts.total;
  const untried = isOver ? facts.total - successes.length - failures.length : 0;
  return {
    ...facts,
    saved: successes.length,
    failed: failures.length + untried,
    untried,
    // Whoever hears of one that may have been taken looks before making the others again.
    firstFailure:
      failures.find(({ error }) => error && 'outcome' in error && error.outcome === 'unknown') ?? failures[0],
    unanswered: [...sent.values()],
    status: isRunning ? 'running' : isOver ? 'over' : 'cut-off',
    wasRunning: false,
    results: successes.filter(({ number }) => number > after).map(({ number: _number, ...result }) => result),
  };
}
