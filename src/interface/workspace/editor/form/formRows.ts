import type { Item, ItemPath, LosslessValue } from '../../../../shared/values';
import type { Direction, ItemFormAction, NewEntry } from './itemFormStore';
import { type Collection, collectionOf, type Entry } from './values/collections';

/** One line of the form: an entry, without what it holds. */
export interface FormRow {
  /** Tells the entries of an item apart. */
  id: string;
  path: ItemPath;
  value: LosslessValue;
  /** The kind of value that holds the entry, and all entries of that value. */
  parentKind: Collection['kind'];
  siblings: readonly Entry[];
  /** Among its siblings. */
  position: number;
  /** Still needs a key, and is no part of the item before. */
  isNew?: boolean;
}

/** The id of the row for the entry at the path. It begins with the ids of all entries that hold this one. */
export function rowIdOf(path: ItemPath): string {
  return path.map(step => `/${JSON.stringify(step)}`).join('');
}

export function listItemRows(item: Item): FormRow[] {
  return listFormRows({ kind: 'object', entries: Object.entries(item) });
}

/** The entries of a collection at every depth, each before those that it holds. */
export function listFormRows(collection: Collection): FormRow[] {
  const rows: FormRow[] = [];
  function addEntries({ kind, entries }: Collection, parentPath: ItemPath, parentId: string): void {
    for (const [position, [step, value]] of entries.entries()) {
      const path = [...parentPath, step];
      const id = `${parentId}${rowIdOf([step])}`;
      rows.push({ id, path, value, parentKind: kind, siblings: entries, position });
      const inside = collectionOf(value);
      if (inside) addEntries(inside, path, id);
    }
  }
  addEntries(collection, [], '');
  return rows;
}

/** Where the entry is now that the action has given a key: names that are numbers always stand first, in their order. */
export function indexOfNamed(action: ItemFormAction, item: Item): number | undefined {
  if (action.type !== 'insertEntry' && action.type !== 'updateKeyOfPath') return undefined;
  const parent = action.type === 'insertEntry' ? action.path : action.path.slice(0, -1);
  return indexOfRow(listItemRows(item), [...parent, action.key]);
}

export function indexOfRow(rows: readonly FormRow[], path: ItemPath): number {
  const id = rowIdOf(path);
  return rows.findIndex(row => row.id === id);
}

/** Leads to the next value that holds no others, or to the one before. */
export function simpleValueBeside(item: Item, path: ItemPath, direction: Direction): ItemPath | undefined {
  const rows = listItemRows(item);
  const index = indexOfRow(rows, path);
  const isSimple = ({ value }: FormRow) => !collectionOf(value);
  const beside = direction > 0 ? rows.slice(index + 1).find(isSimple) : rows.slice(0, index).findLast(isSimple);
  return beside?.path;
}

/** Adds the row for an entry that still needs a key, where the entry is going to stand. */
export function withNewEntry(rows: FormRow[], { path, position, data }: NewEntry): FormRow[] {
  const parentId = rowIdOf(path);
  const isInside = ({ id }: FormRow) => id.startsWith(`${parentId}/`);
  const siblings = rows.filter(row => row.path.length === path.length + 1 && isInside(row));
  const next = siblings[position];
  // The last of its object comes after everything that the object holds.
  const index = next ? rows.indexOf(next) : rows.findLastIndex(row => row.id === parentId || isInside(row)) + 1;
  return rows.toSpliced(index, 0, {
    id: `${parentId}/new`,
    path: [...path, ''],
    value: data,
    parentKind: 'object',
    siblings: siblings[0]?.siblings ?? [],
    position,
    isNew: true,
  });
}
