import type { UpdateRequest } from '../../../../shared/protocol/tables';
import type { MergingStrategy } from '../../../../shared/protocol/transfer';
import { type Item, keyOfItem } from '../../../../shared/values';

export type MergeStrategy = Extract<MergingStrategy, `Merge${string}`>;

type Update = Omit<UpdateRequest, 'TableName'>;

/** How an attribute is set, and how many of these fit into the 4 KB that DynamoDB takes for an expression. */
const CLAUSES: Record<MergeStrategy, { clause: (place: number) => string; limit: number }> = {
  'Merge (Prefer Imported Data)': { clause: place => `#${place}=:${place}`, limit: 400 },
  'Merge (Prefer Data in the Table)': {
    clause: place => `#${place}=if_not_exists(#${place},:${place})`,
    limit: 135,
  },
};

/**
 * The updates that merge an item into the one with its key, or create it. They name the item's own attributes only, so
 * that all others stay as they are by then. Only a very wide item takes more than one.
 */
export function mergeUpdates(item: Item, keyNames: readonly string[], strategy: MergeStrategy): [Update, ...Update[]] {
  const { clause, limit } = CLAUSES[strategy];
  const Key = keyOfItem(item, keyNames);
  const attributes = Object.entries(item).filter(([name]) => !keyNames.includes(name));
  // DynamoDB refuses an empty expression, and creates an item that is nothing but its key without one.
  if (attributes.length === 0) return [{ Key }];
  const updateOf = (part: typeof attributes): Update => ({
    Key,
    UpdateExpression: `SET ${part.map((_attribute, place) => clause(place)).join()}`,
    ExpressionAttributeNames: Object.fromEntries(part.map(([name], place) => [`#${place}`, name])),
    ExpressionAttributeValues: Object.fromEntries(part.map(([, value], place) => [`:${place}`, value])),
  });
  const others: Update[] = [];
  for (let start = limit; start < attributes.length; start += limit) {
    others.push(updateOf(attributes.slice(start, start + limit)));
  }
  return [updateOf(attributes.slice(0, limit)), ...others];
}
