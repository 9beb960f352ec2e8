/*
 * Runs table and item operations on one `TableEngine` and decides which may overlap. `run` sorts
 * each call into one of three groups: composed ones that call back into this class, ones that need
 * the tables alone, and ones that may share them. `SharedGate` enforces the last two. Table names,
 * time-to-live settings and transaction tokens are kept here, beside the engine, and must be
 * updated along with it.
 */
import { AwsError } from '../AwsError';
import type { Members } from '../awsCall';
import { pageOf } from '../paging';
import { type Item, isLibraryOperation } from './dynalite';
import { batchExecuteStatement, executeStatement, executeTransaction } from './partiql/statements';
import { SharedGate } from './SharedGate';
import { TableEngine } from './TableEngine';
import { createTable, deleteTable, updateTable } from './tableChanges';
import { transactGetItems, transactWriteItems } from './transactions';

type Operation = (engine: TableEngine, input: Members) => Promise<Members>;

/** What a DynamoDB-compatible service on one's own machine offers: tables and items, but nothing of AWS around them. */
export class LocalTables {
  readonly engine: TableEngine;
  readonly #gate = new SharedGate();
  readonly #tableNames = new Set<string>();
  /**
   * Holds only tables with time to live switched on; a missing entry means disabled.
   */
  readonly #timesToLive = new Map<string, Members>();
  /**
   * The request text of each applied transaction by its token, kept as long as this instance.
   */
  readonly #transactions = new Map<string, string>();

  /** Everything else may be running while these work. */
  readonly #sharing: Record<string, Operation> = {
    ListTables: async (_engine, input) => this.#listTables(input),
    DescribeTable: (_engine, input) => this.#describeTable(String(input.TableName)),
    DescribeTimeToLive: (engine, input) => this.#describeTimeToLive(engine, String(input.TableName)),
  };

  /** These need the tables to themselves: what they read must not change before they write. */
  readonly #alone: Record<string, Operation> = {
    CreateTable: async (engine, input) => {
      const created = await createTable(engine, input);
      // Added only after the engine succeeded, so a failed creation does not show up in the
      // listing.
      this.#tableNames.add(String(input.TableName));
      return created;
    },
    UpdateTable: updateTable,
    DeleteTable: async (engine, input) => {
      const deleted = await deleteTable(engine, input);
      // Everything kept by table name goes as well; otherwise a new table of the same name would
      // inherit the old settings and changes.
      this.#tableNames.delete(String(input.TableName));
      this.#timesToLive.delete(String(input.TableName));
      engine.journal.forget(String(input.TableName));
      return deleted;
    },
    UpdateTimeToLive: (engine, input) => this.#updateTimeToLive(engine, input),
    TransactWriteItems: (engine, input) => this.#onlyOnce(input, () => transactWriteItems(engine, input)),
    TransactGetItems: transactGetItems,
  };

  /** These ask this class for other operations. */
  readonly #composed: Record<string, (tables: LocalTables, input: Members) => Promise<Members>> = {
    ExecuteStatement: executeStatement,
    ExecuteTransaction: executeTransaction,
    BatchExecuteStatement: batchExecuteStatement,
  };

  constructor(place: { accountId: string; region: string }) {
    this.engine = new TableEngine(place);
  }

  async run(operation: string, input: Members): Promise<Members> {
    const composed = this.#composed[operation];
    // Must not hold the gate: the operations it asks for pass through the gate themselves, and one
    // that needs the tables alone would wait forever for the task that is waiting for it.
    if (composed) return composed(this, input);
    const alone = this.#alone[operation];
    if (alone) return this.#gate.alone(() => alone(this.engine, input));
    // Needs the tables alone because a failed condition is followed by a second read. A write in
    // between could make it return an item other than the one that failed the condition.
    if (input.ReturnValuesOnConditionCheckFailure === 'ALL_OLD') {
      return this.#gate.alone(() => this.#runWithConflictItem(operation, input));
    }
    const sharing = this.#sharing[operation];
    if (sharing) return this.#gate.together(() => sharing(this.engine, input));
    if (!isLibraryOperation(operation)) throw new AwsError('UnknownOperationException', '');
    return this.#gate.together(() => this.engine.run(operation, input));
  }

  /** Runs a task that sees every transaction whole or not at all. */
  read<T>(task: () => Promise<T>): Promise<T> {
    return this.#gate.together(task);
  }

  async close(): Promise<void> {
    await this.engine.close();
  }

  async #runWithConflictItem(operation: string, input: Members): Promise<Members> {
    try {
      return await this.engine.run(operation, input);
    } catch (failure) {
      if (!(failure instanceof AwsError) || failure.code !== 'ConditionalCheckFailedException') throw failure;
      // Updates and deletes carry a `Key`, puts a whole `Item`; `storedItem` picks the key members
      // from either.
      const stored = await this.engine.storedItem(String(input.TableName), (input.Key ?? input.Item) as Item);
      // With no stored item there is nothing to attach, so the original failure is passed on.
      throw stored ? new AwsError(failure.code, failure.message, { Item: stored }) : failure;
    }
  }

  #listTables(input: Members): Members {
    const { ExclusiveStartTableName: start, Limit: limit = 100 } = input as {
      ExclusiveStartTableName?: string;
      Limit?: number;
    };
    // Continues by name and not by offset: with a, b, c and a limit of 2, the first page ends at b
    // and the next starts after it. This still works if b has been deleted meanwhile.
    const names = [...this.#tableNames].sort().filter(name => start === undefined || name > start);
    const { page, next } = pageOf(names, 0, limit);
    return { TableNames: page, ...(next && { LastEvaluatedTableName: page.at(-1) }) };
  }

  async #describeTable(name: string): Promise<Members> {
    // The sizes from the journal come last and so override members of the same name in the stored
    // record.
    return { Table: { ...(await this.engine.table(name)), ...this.engine.journal.sizeOf(name) } };
  }

  async #describeTimeToLive(engine: TableEngine, name: string): Promise<Members> {
    // The result is not used; a failed lookup ends the call here, before a table that cannot be
    // found is described as disabled.
    await engine.table(name);
    return { TimeToLiveDescription: this.#timesToLive.get(name) ?? { TimeToLiveStatus: 'DISABLED' } };
  }

  async #updateTimeToLive(engine: TableEngine, input: Members): Promise<Members> {
    const name = String(input.TableName);
    await engine.table(name);
    const specification = input.TimeToLiveSpecification as { AttributeName: string; Enabled: boolean };
    const isEnabled = this.#timesToLive.has(name);
    // Only a real change is accepted: enabling twice or disabling twice fails, and so does
    // changing the attribute while enabled.
    if (specification.Enabled === isEnabled) {
      throw new AwsError('ValidationException', `TimeToLive is already ${isEnabled ? 'enabled' : 'disabled'}`);
    }
    if (specification.Enabled) {
      this.#timesToLive.set(name, { TimeToLiveStatus: 'ENABLED', AttributeName: specification.AttributeName });
    } else {
      this.#timesToLive.delete(name);
    }
    return { TimeToLiveSpecification: specification };
  }

  /** A transaction that is sent again with its token was already applied. */
  async #onlyOnce(input: Members, apply: () => Promise<Members>): Promise<Members> {
    const { ClientRequestToken: token, ...content } = input;
    if (typeof token !== 'string') return apply();
    // The token is left out of the comparison. The text depends on the order of members, so the
    // same content in another order counts as different.
    const text = JSON.stringify(content);
    const earlier = this.#transactions.get(token);
    if (earlier === text) return {};
    if (earlier !== undefined) {
      throw new AwsError('IdempotentParameterMismatchException', 'The token was used with different parameters.');
    }
    const result = await apply();
    // Stored only after success, so a failed transaction can be sent again with the same token.
    // Because this runs alone behind the gate, two requests with one token cannot both find it
    // unused.
    this.#transactions.set(token, text);
    return result;
  }
}
