import { type Item, keyFingerprint } from '../values';
import { isRecord } from '../values/isRecord';

export const MAX_TRANSACTION_ACTIONS = 100;

/** What each kind of transaction is called, and what it may do. */
export const TRANSACTION_KINDS = {
  transactWrite: { name: 'write transaction', actions: ['Put', 'Update', 'Delete', 'ConditionCheck'] },
  transactGet: { name: 'get transaction', actions: ['Get'] },
};

export type TransactionType = keyof typeof TRANSACTION_KINDS;

/** One action of a transaction, by its name, as in `{ Put: { Item: … } }`. */
export type TransactAction = Record<string, Item>;

/** The actions as they are sent, addressed to the table. Fails with a sentence about the first that cannot be. */
export function validateTransactItems(
  type: TransactionType,
  actions: unknown,
  tableName: string,
  keyNames: readonly string[],
): TransactAction[] {
  const { name: kind } = TRANSACTION_KINDS[type];
  if (!Array.isArray(actions)) throw new Error(`A ${kind} must contain a JSON array of actions.`);
  if (actions.length < 1 || actions.length > MAX_TRANSACTION_ACTIONS) {
    throw new Error(`A ${kind} requires 1–${MAX_TRANSACTION_ACTIONS} actions; received ${actions.length}.`);
  }
  if (keyNames.length === 0) {
    throw new Error(`Cannot validate the ${kind} because the table key schema is unavailable.`);
  }
  const positions = new Map<string, number>();
  for (const [index, action] of actions.entries()) {
    const position = index + 1;
    const identity = keyFingerprint(readKey(type, action, `Action ${position}`, tableName, keyNames));
    const earlier = positions.get(identity);
    if (earlier !== undefined) {
      throw new Error(
        `Action ${position} targets the same item as action ${earlier}. DynamoDB transactions allow only one operation per item.`,
      );
    }
    positions.set(identity, position);
  }
  return addressActions(actions, tableName);
}

/** The same actions, each with the name of the table. */
export function addressActions(actions: readonly TransactAction[], TableName: string): TransactAction[] {
  return actions.map(action =>
    Object.fromEntries(Object.entries(action).map(([kind, operation]) => [kind, { ...operation, TableName }])),
  );
}

function readKey(
  type: TransactionType,
  action: unknown,
  subject: string,
  tableName: string,
  keyNames: readonly string[],
) {
  if (!isRecord(action)) throw new Error(`${subject} must be a JSON object.`);
  const [kind = '', ...others] = Object.keys(action);
  const { actions } = TRANSACTION_KINDS[type];
  if (others.length > 0 || !actions.includes(kind)) {
    throw new Error(`${subject} must contain exactly one ${actions.join(', ')} operation.`);
  }
  const operation = action[kind];
  if (!isRecord(operation)) throw new Error(`${subject} ${kind} value must be a JSON object.`);
  const { TableName = tableName } = operation;
  if (TableName !== tableName) {
    throw new Error(
      `${subject} targets table "${TableName}". The Operation Builder currently supports transactions on the selected table "${tableName}" only.`,
    );
  }
  const member = kind === 'Put' ? 'Item' : 'Key';
  const item = operation[member];
  if (!isRecord(item)) throw new Error(`${subject} ${kind} requires a ${member} object.`);
  const missing = keyNames.find(name => !Object.hasOwn(item, name));
  if (missing !== undefined) {
    throw new Error(`${subject} ${kind}.${member} is missing key attribute "${missing}".`);
  }
  return Object.fromEntries(keyNames.map(name => [name, item[name]]));
}
