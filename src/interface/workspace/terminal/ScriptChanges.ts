import type { TerminalReply, TerminalRequest } from '../../../shared/protocol/tableTools';
import { readMember } from '../../../shared/text/causes';
import { parseTablePath, tablePathOf } from '../../../shared/text/tablePath';
import { platform } from '../../platform';
import { beginTableWork } from '../../state/tableWork';

/** A script may send changes one after another and return without waiting for them. */
const PAUSE_MS = 300;

/** Follows what scripts change from the first change until nothing runs any more. */
export class ScriptChanges {
  #open = 0;
  /** What ends the work on each changed table. */
  readonly #changed = new Map<string, () => void>();
  #waiting: (() => void)[] = [];

  /** `onEnd` is told the paths of the changed tables. */
  constructor(
    private readonly tablePath: string,
    private readonly onEnd: (tablePaths: string[]) => void,
  ) {}

  /** Sends a call of a script. */
  readonly send = (request: TerminalRequest): Promise<TerminalReply> => {
    const address = parseTablePath(this.tablePath);
    for (const tableName of changedTables(request)) {
      const tablePath = tablePathOf({ ...address, tableName });
      if (!this.#changed.has(tablePath)) this.#changed.set(tablePath, beginTableWork('script', tablePath));
    }
    return this.follow(platform.channelClient.invoke('TERMINAL_DB_OPERATION', request));
  };

  /** For a script's own run, too. */
  follow<Result>(work: Promise<Result>): Promise<Result> {
    this.#open += 1;
    const end = () => setTimeout(() => this.#close(), PAUSE_MS);
    work.then(end, end);
    return work;
  }

  /** Resolves when nothing runs any more. */
  async untilOver(): Promise<void> {
    if (this.#open > 0) await new Promise<void>(resolve => this.#waiting.push(resolve));
  }

  #close(): void {
    this.#open -= 1;
    if (this.#open > 0) return;
    for (const resume of this.#waiting.splice(0)) resume();
    if (this.#changed.size === 0) return;
    for (const endWork of this.#changed.values()) endWork();
    this.onEnd([...this.#changed.keys()]);
    this.#changed.clear();
  }
}

/** The names of the tables that a call changes, as far as it is a valid one. */
export function changedTables({ method, params = {} }: Pick<TerminalRequest, 'method' | 'params'>): string[] {
  const { TableName, RequestItems, TransactItems } = params;
  switch (method) {
    case 'put':
    case 'update':
    case 'delete':
      return [String(TableName)];
    case 'batchWrite':
      return Object.keys(RequestItems ?? {});
    case 'transactWrite':
      return [TransactItems ?? []]
        .flat()
        .flatMap(entry => Object.values(entry ?? {}).map(action => String(readMember(action, 'TableName'))));
    default:
      return [];
  }
}
