/*
 * Carries out DynamoDB's transactions with operations that each handle a single item. A write
 * transaction first prepares and validates every entry, then checks all conditions against the
 * items as they were found, and only then writes one step after another. If a write still fails,
 * the finished ones are undone from the items remembered at the start. A cancellation gives one
 * reason for each entry, in the order of the request. Reads are separate GetItem calls.
 */
import { AwsError, validationError } from '../AwsError';
import type { Members } from '../awsCall';
import { type Item, library, runAction, validate } from './dynalite';
import { keyOf, type TableEngine } from './TableEngine';

/**
 * A ConditionCheck has a key and a condition just like a DeleteItem, so it is validated as one. It
 * is never run, because applyAll passes over it.
 */
const OPERATIONS = { Put: 'PutItem', Update: 'UpdateItem', Delete: 'DeleteItem', ConditionCheck: 'DeleteItem' };
type Action = keyof typeof OPERATIONS;
const ACTIONS = Object.keys(OPERATIONS) as Action[];

interface Step {
  action: Action;
  tableName: string;
  key: Item;
  /** Tells the item from every other item of every table. */
  identity: string;
  /** The item as the transaction found it. */
  before: Item | undefined;
  returnsItem: boolean;
  validated: Members;
}

interface CancellationReason {
  Code: string;
  Message?: string;
  Item?: Item;
}

/** Applies all writes or none. The caller keeps every other request away meanwhile. */
export async function transactWriteItems(engine: TableEngine, input: Members): Promise<Members> {
  const entries = input.TransactItems as Members[];
  if (entries.length > 100) throw validationError('Member must have length less than or equal to 100');
  const steps: Step[] = [];
  for (const entry of entries) steps.push(await prepare(engine, entry, input.ReturnConsumedCapacity));
  // The set drops equal identities, so a smaller size means that an item was named twice. Undoing
  // depends on this rule: each remembered item is the state before its only write.
  if (new Set(steps.map(step => step.identity)).size < steps.length) {
    throw validationError('Transaction request cannot include multiple operations on one item');
  }
  // Runs before the first write, so a failed condition leaves nothing to undo.
  cancelWhenAnyFails(steps.map(checkCondition));
  const capacities = await applyAll(engine, steps);
  return capacities.length > 0 ? { ConsumedCapacity: capacities } : {};
}

export async function transactGetItems(engine: TableEngine, input: Members): Promise<Members> {
  const entries = input.TransactItems as { Get: Members }[];
  // The reads run at the same time, but the responses keep the order of the entries.
  return { Responses: await Promise.all(entries.map(entry => engine.run('GetItem', entry.Get))) };
}

async function prepare(engine: TableEngine, entry: Members, ReturnConsumedCapacity: unknown): Promise<Step> {
  const action = ACTIONS.find(name => entry[name]);
  if (!action) throw validationError('TransactItems can only contain one of Check, Put, Update or Delete');
  const request = entry[action] as Members;
  const tableName = String(request.TableName);
  const table = await engine.table(tableName);
  // A Put brings the whole item, from which the key is picked. The other actions bring just the
  // key.
  const key = keyOf((action === 'Put' ? request.Item : request.Key) as Item, table);
  return {
    action,
    tableName,
    key,
    // Also refuses a key that does not fit the table, which the next line cannot take.
    before: await engine.storedItem(tableName, key),
    identity: `${tableName}/${library.createKey(key, table)}`,
    returnsItem: request.ReturnValuesOnConditionCheckFailure === 'ALL_OLD',
    validated: validate(engine.store, OPERATIONS[action], { ...request, ReturnConsumedCapacity }),
  };
}

function checkCondition({ validated, before, returnsItem }: Step): CancellationReason {
  // A result here means that the condition failed, and nothing means that it held or that there
  // was none.
  if (!library.checkConditional(validated, before)) return { Code: 'None' };
  return {
    Code: 'ConditionalCheckFailed',
    Message: 'The conditional request failed',
    ...(returnsItem && before ? { Item: before } : {}),
  };
}

/** Gives the consumed capacity of each write that was asked to tell it. */
async function applyAll(engine: TableEngine, steps: Step[]): Promise<unknown[]> {
  const applied: Step[] = [];
  const capacities: unknown[] = [];
  // Remembered so that the journal can be cut back to this length.
  const changeCount = engine.journal.changes.length;
  for (const step of steps) {
    if (step.action === 'ConditionCheck') continue;
    try {
      const { ConsumedCapacity } = await runAction(engine.store, OPERATIONS[step.action], step.validated);
      if (ConsumedCapacity) capacities.push(ConsumedCapacity);
      applied.push(step);
    } catch (failure) {
      // The order of undoing does not matter, as no two steps share an item.
      for (const done of applied) await restore(engine, done);
      // Has to follow the restores, because it drops the changes they add to the journal as well
      // as those of the transaction. Streams read the same list and so show neither.
      engine.journal.changes.length = changeCount;
      if (!(failure instanceof AwsError)) throw failure;
      const reason = { Code: 'ValidationError', Message: failure.message };
      // Always throws, since one reason is not None, so no further step runs after a failure.
      cancelWhenAnyFails(steps.map(other => (other === step ? reason : { Code: 'None' })));
    }
  }
  return capacities;
}

async function restore(engine: TableEngine, { tableName, key, before }: Step): Promise<void> {
  // An item that existed is put back whole, and one that the transaction created is deleted again.
  if (before) await engine.run('PutItem', { TableName: tableName, Item: before });
  else await engine.run('DeleteItem', { TableName: tableName, Key: key });
}

function cancelWhenAnyFails(reasons: CancellationReason[]): void {
  // One reason other than None cancels everything. The message then lists all codes by position,
  // such as [None, ConditionalCheckFailed].
  if (reasons.every(reason => reason.Code === 'None')) return;
  const codes = reasons.map(reason => reason.Code).join(', ');
  throw new AwsError(
    'TransactionCanceledException',
    `Transaction cancelled, please refer cancellation reasons for specific reasons [${codes}]`,
    { CancellationReasons: reasons },
  );
}
