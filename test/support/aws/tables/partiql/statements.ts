/*
 * Executes PartiQL statements by turning writes into DynamoDB's item operations and handing reads
 * to select. Each statement is first tried as a write, and what is none runs as a read. Writes go
 * to tables.run, singly or together as one TransactWriteItems, and a failed condition of an INSERT
 * is renamed on the way back. A batch runs its statements independently and reports their failures
 * as entries of the answer.
 */
import { AwsError, validationError } from '../../AwsError';
import type { Members } from '../../awsCall';
import type { Attribute } from '../dynalite';
import type { TableEngine } from '../TableEngine';
import { select } from './select';
import { readWrite, type WriteRequest } from './writes';

/** The tables that statements work on. */
export interface StatementTables {
  readonly engine: TableEngine;
  run(operation: string, input: Members): Promise<Members>;
  /** Keeps half-applied transactions out of sight of the task. */
  read<T>(task: () => Promise<T>): Promise<T>;
}

interface CancellationReason {
  Code: string;
  Message?: string;
}

export async function executeStatement(tables: StatementTables, input: Members): Promise<Members> {
  // Stands outside the try, so errors in the statement or its table leave here unchanged.
  const write = await writeOf(tables, input);
  if (!write) return tables.read(() => select(tables.engine, input));
  const { ReturnConsumedCapacity, ReturnValuesOnConditionCheckFailure } = input;
  try {
    const options = { ReturnConsumedCapacity, ReturnValuesOnConditionCheckFailure };
    const result = await tables.run(`${write.kind}Item`, { ...write.request, ...options });
    // Attributes are there only when a RETURNING clause asked for them, so Items holds one item or
    // none.
    return { Items: result.Attributes ? [result.Attributes] : [], ConsumedCapacity: result.ConsumedCapacity };
  } catch (failure) {
    // The one condition of a Put is the one that readInsert adds, that the key is still free. For
    // an UPDATE or DELETE the same failure comes from the WHERE clause and keeps its name.
    throw isConflict(failure) && write.kind === 'Put' ? duplicateItem() : failure;
  }
}

/** Either only reads or only writes, as DynamoDB wants it. */
export async function executeTransaction(tables: StatementTables, input: Members): Promise<Members> {
  const statements = input.TransactStatements as Members[];
  const writes = (await Promise.all(statements.map(statement => writeOf(tables, statement)))).filter(
    write => write !== undefined,
  );
  if (writes.length === 0) return { Responses: await tables.read(() => Promise.all(statements.map(oneItem))) };
  // Past this check every statement is a write, so a position in writes is also the position in
  // statements. The code below relies on that.
  if (writes.length < statements.length) {
    throw validationError('Statements must be either all read-only or all write operations');
  }
  // ReturnValues is taken out because the entries of TransactWriteItems have no such member.
  const TransactItems = writes.map(({ kind, request: { ReturnValues: _, ...request } }, position) => ({
    [kind]: {
      ...request,
      ReturnValuesOnConditionCheckFailure: statements[position]?.ReturnValuesOnConditionCheckFailure,
    },
  }));
  try {
    const { ClientRequestToken, ReturnConsumedCapacity } = input;
    const result = await tables.run('TransactWriteItems', {
      TransactItems,
      ClientRequestToken,
      ReturnConsumedCapacity,
    });
    return { Responses: writes.map(() => ({})), ConsumedCapacity: result.ConsumedCapacity };
  } catch (failure) {
    throw namingDuplicates(failure, writes);
  }

  async function oneItem(statement: Members): Promise<Members> {
    const { Items } = await select(tables.engine, statement);
    // Undefined when nothing matched, so the response then has no item.
    return { Item: (Items as unknown[])[0] };
  }
}

export async function batchExecuteStatement(tables: StatementTables, input: Members): Promise<Members> {
  const Responses = await Promise.all(
    (input.Statements as Members[]).map(async statement => {
      try {
        const { Items } = await executeStatement(tables, statement);
        return { Item: (Items as unknown[])[0] };
      } catch (failure) {
        // An AwsError belongs to its own statement, while any other failure rejects the whole
        // batch.
        if (!(failure instanceof AwsError)) throw failure;
        // The code loses its ending here: DuplicateItemException is reported as DuplicateItem.
        return {
          Error: { Code: failure.code.replace(/Exception$/, ''), Message: failure.message, ...failure.details },
        };
      }
    }),
  );
  return { Responses };
}

function writeOf({ engine }: StatementTables, { Statement, Parameters }: Members): Promise<WriteRequest | undefined> {
  return readWrite(String(Statement), (Parameters ?? []) as Attribute[], name => engine.table(name));
}

function isConflict(failure: unknown): boolean {
  return failure instanceof AwsError && failure.code === 'ConditionalCheckFailedException';
}

function duplicateItem(): AwsError {
  return new AwsError('DuplicateItemException', 'Duplicate primary key exists in table');
}

/** An INSERT fails for one reason only, which has a name of its own. */
function namingDuplicates(failure: unknown, writes: WriteRequest[]): unknown {
  if (!(failure instanceof AwsError) || !Array.isArray(failure.details.CancellationReasons)) return failure;
  const reasons = failure.details.CancellationReasons as CancellationReason[];
  // Reasons stand at the positions of their writes. For a DELETE followed by an INSERT, [None,
  // ConditionalCheckFailed] becomes [None, DuplicateItem].
  const CancellationReasons = reasons.map((reason, position) =>
    reason.Code === 'ConditionalCheckFailed' && writes[position]?.kind === 'Put'
      ? { Code: 'DuplicateItem', Message: duplicateItem().message }
      : reason,
  );
  return new AwsError(failure.code, failure.message, { CancellationReasons });
}
