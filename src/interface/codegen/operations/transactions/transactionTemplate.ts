/*
 * Makes the starting JSON text from the key schema: a Get for transactGet, otherwise a
 * ConditionCheck.
 */
import type { TransactionType } from '../../../../shared/text/transactItems';
import type { OperationTable } from '../request/OperationFormData';

/** The text that a transaction begins with: one action that changes nothing. */
export function transactionTemplate({ KeySchema }: Pick<OperationTable, 'KeySchema'>, type: TransactionType): string {
  // Relies on the partition key coming first. Without a second key, Key has one member.
  const [partitionKey = 'partitionKey', sortKey] = KeySchema.map(({ AttributeName }) => AttributeName);
  const Key = Object.fromEntries([
    [partitionKey, 'partition-key-value'],
    ...(sortKey === undefined ? [] : [[sortKey, 'sort-key-value']]),
  ]);
  // The placeholder lets the condition work even when the key's name is a reserved word.
  const check = {
    Key,
    ConditionExpression: 'attribute_exists(#partitionKey)',
    ExpressionAttributeNames: { '#partitionKey': partitionKey },
  };
  return JSON.stringify([type === 'transactGet' ? { Get: { Key } } : { ConditionCheck: check }], null, 2);
}
