import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import { diffAttributes } from '../../updates/diffAttributes';

interface Transfer {
  from: Item;
  to: Item;
  onto: Item;
}

/** What leads from one image of an item to another, done to a third one. Names what was changed there differently. */
export function transferChanges({ from, to, onto }: Transfer): { item: Item; conflicts: string[] } {
  const changes = diffAttributes(from, to);
  const conflicts = changes.filter(({ attribute, before, after }) => {
    const current = ownMember(onto, attribute);
    return !attributeValuesEqual(current, before) && !attributeValuesEqual(current, after);
  });
  const removed = new Set(changes.filter(({ type }) => type === 'removed').map(({ attribute }) => attribute));
  const item = Object.fromEntries([
    ...Object.entries(onto).filter(([name]) => !removed.has(name)),
    ...changes.flatMap(({ attribute, after }) => (after === undefined ? [] : [[attribute, after] as const])),
  ]);
  return { item, conflicts: conflicts.map(({ attribute }) => attribute) };
}

/** An item with some of its attributes as another one has them, or lacks them. */
export function withAttributesOf(other: Item, item: Item, names: readonly string[]): Item {
  return Object.fromEntries([
    ...Object.entries(item).filter(([name]) => !names.includes(name)),
    ...Object.entries(other).filter(([name]) => names.includes(name)),
  ]);
}
