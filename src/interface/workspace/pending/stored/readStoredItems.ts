/*
 * Fetches the current items of a table by key in batches, all or nothing: a failure in one batch
 * discards what earlier batches gave, is logged, and reaches the caller as undefined. An item that
 * no longer exists is no failure; it is just missing from the result.
 */
import { parseTablePath } from '../../../../shared/text/tablePath';
import { type Item, normalizeItem } from '../../../../shared/values';
import type { ChannelClient } from '../../../platform';
import { ItemsByKey } from '../../../state/tabs';

/** DynamoDB takes no more keys at once. */
const MAX_KEYS = 100;

interface Answer {
  Responses?: { [tableName: string]: object[] };
  UnprocessedKeys?: { [tableName: string]: { Keys?: object[] } };
}

/** Reads items as they are at this moment, by their keys. Nothing when one of them cannot be read. */
export async function readStoredItems(
  channel: ChannelClient,
  tablePath: string,
  keys: readonly Item[],
): Promise<ItemsByKey<Item> | undefined> {
  try {
    const items = await readItems(channel, tablePath, keys);
    return ItemsByKey.of(Object.keys(keys[0] ?? {}), items);
  } catch (error) {
    console.warn('Items cannot be read again', error);
    return undefined;
  }
}

async function readItems(channel: ChannelClient, tablePath: string, keys: readonly Item[]): Promise<Item[]> {
  const { tableName } = parseTablePath(tablePath);
  const items: Item[] = [];
  let rest: readonly object[] = keys;
  while (rest.length > 0) {
    const Keys = rest.slice(0, MAX_KEYS);
    const reply = await channel.invoke('TERMINAL_DB_OPERATION', {
      tablePath,
      method: 'batchGet',
      params: { RequestItems: { [tableName]: { Keys, ConsistentRead: true } } },
    });
    if (reply.error) throw new Error(reply.error.message);
    const { Responses, UnprocessedKeys } = reply.result as Answer;
    const unread = UnprocessedKeys?.[tableName]?.Keys ?? [];
    // A round that read nothing ends the loop with an error, as asking again at once could go on
    // forever.
    if (unread.length === Keys.length) throw new Error('The table answers too slowly.');
    items.push(...(Responses?.[tableName] ?? []).map(item => normalizeItem(item)));
    // With 230 keys of which 20 come back unread in the first round, 20 + 130 = 150 are left for
    // the next.
    rest = [...unread, ...rest.slice(MAX_KEYS)];
  }
  return items;
}
