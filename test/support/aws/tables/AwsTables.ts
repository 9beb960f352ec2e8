/*
 * Puts AWS-only operations in layers around `LocalTables`. A call goes first to the administration
 * handlers, then to those for backups, jobs, policies and streams, and finally to the local
 * tables. A handler in an outer layer hides one of the same name further in and can still call it.
 */
import type { Members } from '../awsCall';
import { administrationOperations } from './administration';
import { backupOperations } from './backupOperations';
import { jobOperations } from './jobOperations';
import { LocalTables } from './LocalTables';
import { policyOperations } from './policyOperations';
import { streamOperations } from './streamOperations';
import type { TableOperation } from './TableEngine';

/** Every table starts with it, whatever its capacity mode. */
const WARM_THROUGHPUT = { ReadUnitsPerSecond: 12_000, WriteUnitsPerSecond: 4000, Status: 'ACTIVE' };

/** The tables of one account in one region, with what only AWS offers around them. */
export class AwsTables {
  readonly #tables: LocalTables;
  readonly #operations: Record<string, TableOperation>;
  readonly #administration: Record<string, TableOperation>;

  constructor(place: { accountId: string; region: string }, settleAfterReads = 0) {
    this.#tables = new LocalTables(place);
    // The callback enters below the administration layer. Going through `run` instead would lead a
    // handler that passes on its own operation back to itself.
    this.#administration = administrationOperations(
      (operation, input) => this.#run(operation, input),
      settleAfterReads,
    );
    this.#operations = {
      ...backupOperations(this.#tables),
      ...jobOperations(this.#tables),
      ...policyOperations(this.#tables.engine),
      ...streamOperations(this.#tables.engine),
      // Asks the local tables directly, since `#run` would find this handler again. The table's
      // own `WarmThroughput`, once stored, replaces the default as a whole because it is spread
      // last.
      DescribeTable: async input => {
        const { Table } = await this.#tables.run('DescribeTable', input);
        return { Table: { WarmThroughput: WARM_THROUGHPUT, ...(Table as Members) } };
      },
    };
  }

  async run(operation: string, input: Members): Promise<Members> {
    return this.#administration[operation]?.(input) ?? this.#run(operation, input);
  }

  async #run(operation: string, input: Members): Promise<Members> {
    return this.#operations[operation]?.(input) ?? this.#tables.run(operation, input);
  }

  /**
   * Marks a split by the number of changes so far: after 5 changes it records 5.
   */
  splitShards(): void {
    const { changes, splits } = this.#tables.engine.journal;
    splits.push(changes.length);
  }

  close(): Promise<void> {
    return this.#tables.close();
  }
}
