import type { Item, ItemPath, LosslessValue } from '../../../../shared/values';
import { createStore, type Store } from '../../../utils/createStore';
import { changeEntries, type Entry, type Step } from './values/collections';

/** The one entry that is open for editing. */
export type EditMode = { target: 'key' | 'value'; path: ItemPath } | NewEntry;

/** An entry that joins its object as soon as it has a key. */
export interface NewEntry {
  target: 'newKey';
  /** Leads to the object. */
  path: ItemPath;
  /** Among the entries that the object has. */
  position: number;
  data: LosslessValue;
}

export interface ItemFormState {
  data: Item;
  editMode: EditMode | undefined;
}

/** Every change closes the open entry. */
export type ItemFormAction =
  | { type: 'setEditMode'; editMode: EditMode | undefined }
  | { type: 'deletePath'; path: ItemPath }
  | { type: 'updateDataOfPath'; path: ItemPath; data: LosslessValue }
  | { type: 'updateKeyOfPath'; path: ItemPath; key: string }
  /** Adds an entry to the object or list at the path. A list takes no notice of the key. */
  | { type: 'insertEntry'; path: ItemPath; position: number; key: string; data: LosslessValue };

export type ItemFormStore = Store<ItemFormState, ItemFormAction>;

/** Holds one item while its fields are edited. */
export function createItemFormStore(data: Item): ItemFormStore {
  return createStore(itemFormReducer, { data, editMode: undefined });
}

function itemFormReducer({ data }: ItemFormState, action: ItemFormAction): ItemFormState {
  if (action.type === 'setEditMode') return { data, editMode: action.editMode };
  return { data: changeItem(data, action), editMode: undefined };
}

function changeItem(item: Item, action: Exclude<ItemFormAction, { type: 'setEditMode' }>): Item {
  const { path } = action;
  switch (action.type) {
    case 'insertEntry':
      return changeEntries(item, path, entries => entries.toSpliced(action.position, 0, [action.key, action.data]));
    case 'deletePath':
      return replaceEntry(item, path, () => []);
    case 'updateDataOfPath':
      return replaceEntry(item, path, ([step]) => [[step, action.data]]);
    case 'updateKeyOfPath':
      return replaceEntry(item, path, ([, value]) => [[action.key, value]]);
  }
}

function replaceEntry(item: Item, path: ItemPath, replace: (entry: Entry) => Entry[]): Item {
  const step: Step | undefined = path.at(-1);
  return changeEntries(item, path.slice(0, -1), entries =>
    entries.flatMap(entry => (entry[0] === step ? replace(entry) : [entry])),
  );
}
