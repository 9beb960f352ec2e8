import { mapMembersOf, ownMember } from './maps';
import type { Item, LosslessValue } from './types';

/** A place inside an item: the name of an attribute, then names of map members and positions in lists. */
export type ItemPath = readonly (string | number)[];

/** Nothing when the path leads nowhere. */
export function valueAtPath(item: Item, [name, ...inside]: ItemPath): LosslessValue | undefined {
  let value = typeof name === 'string' ? ownMember(item, name) : undefined;
  for (const step of inside) {
    if (typeof step === 'number') value = Array.isArray(value) ? value[step] : undefined;
    else value = ownMember(mapMembersOf(value) ?? {}, step);
  }
  return value;
}
