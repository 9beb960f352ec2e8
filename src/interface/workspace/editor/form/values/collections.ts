import {
  type Item,
  type ItemPath,
  isSetTag,
  type LosslessValue,
  mapMembersOf,
  mapOf,
} from '../../../../../shared/values';

/** The name of a member, or its position. */
export type Step = ItemPath[number];
export type Entry = readonly [step: Step, value: LosslessValue];

/** A value that holds others. */
export interface Collection {
  kind: 'object' | 'array' | 'set';
  entries: readonly Entry[];
}

/** What the value holds; nothing when it holds no others. */
export function collectionOf(value: LosslessValue): Collection | undefined {
  if (Array.isArray(value)) return { kind: 'array', entries: [...value.entries()] };
  if (isSetTag(value)) return { kind: 'set', entries: [...value.$set.entries()] };
  const members = mapMembersOf(value);
  return members && { kind: 'object', entries: Object.entries(members) };
}

function fromCollection({ kind, entries }: Collection): LosslessValue {
  if (kind === 'object') return mapOf(Object.fromEntries(entries));
  const values = entries.map(([, value]) => value);
  return kind === 'array' ? values : { $set: values };
}

type Change = (entries: readonly Entry[]) => Entry[];

/** The item after a change to what stands at the path. All other values stay the same objects. */
export function changeEntries(item: Item, path: ItemPath, change: Change): Item {
  return Object.fromEntries(changeInside(Object.entries(item), path, change));
}

function changeInside(entries: readonly Entry[], path: ItemPath, change: Change): Entry[] {
  const [step, ...inside] = path;
  if (step === undefined) return change(entries);
  return entries.map(entry => {
    const collection = entry[0] === step ? collectionOf(entry[1]) : undefined;
    if (!collection) return entry;
    return [step, fromCollection({ ...collection, entries: changeInside(collection.entries, inside, change) })];
  });
}
