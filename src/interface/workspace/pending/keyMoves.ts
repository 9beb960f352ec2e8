import { type Item, keyFingerprint } from '../../../shared/values';
import type { ItemHistoryState } from '../history/itemHistoryReducer';
import { inOrder, otherHalfOf } from '../history/otherHalfOf';

/** An item that got another key. */
export interface KeyMove {
  tablePath: string;
  from: Item;
  to: Item;
  /** In milliseconds since 1970. */
  at: number;
}

/** Those of earlier pages, as far as the history knows of them; the oldest first. */
export function movesOfHistory(history: ItemHistoryState): KeyMove[] {
  const entries = Object.values(history.entries).flatMap(ofTable => ofTable.toReversed());
  return entries.flatMap(entry => {
    const other = entry.undoneBy ? undefined : otherHalfOf(entry, history);
    if (!other) return [];
    const [came, went] = inOrder(entry, other);
    return entry === went ? [{ tablePath: went.tablePath, from: went.key, to: came.key, at: went.at }] : [];
  });
}

/** The key that an item had first which has this one now: others may have its keys by now. */
export function firstKeyOf(key: Item, tablePath: string, moves: readonly KeyMove[]): Item {
  let first = key;
  for (const move of moves.toReversed()) {
    if (move.tablePath === tablePath && keyFingerprint(move.to) === keyFingerprint(first)) first = move.from;
  }
  return first;
}

/** The key that an item has now which had this one at a time. */
export function latestKeyOf(
  key: Item,
  { tablePath, at }: Pick<KeyMove, 'tablePath' | 'at'>,
  moves: readonly KeyMove[],
) {
  let latest = key;
  for (const move of moves) {
    if (move.tablePath !== tablePath || move.at < at) continue;
    if (keyFingerprint(move.from) === keyFingerprint(latest)) latest = move.to;
  }
  return latest;
}
