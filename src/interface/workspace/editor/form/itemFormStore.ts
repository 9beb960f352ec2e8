import { attributeValuesEqual, type Item, type ItemPath, type LosslessValue } from '../../../../shared/values';
import { createStore, type Store } from '../../../utils/createStore';
import { simpleValueBeside } from './formRows';
import { changeEntries, collectionOf, type Entry, type Step } from './values/collections';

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
  /** The item without the open entry, when that was only just added: cancelling takes it back. */
  dataOnCancel?: Item;
}

/** Every change closes the open entry. */
export type ItemFormAction =
  | { type: 'setEditMode'; editMode: EditMode | undefined }
  | { type: 'deletePath'; path: ItemPath }
  /** `next` opens the next simple value, or the one before. */
  | { type: 'updateDataOfPath'; path: ItemPath; data: LosslessValue; next?: Direction | undefined }
  | { type: 'updateKeyOfPath'; path: ItemPath; key: string }
  /** Makes true of false, and the other way round; nothing while another entry is open that can't be saved. */
  | { type: 'switchValue'; path: ItemPath }
  /** Adds an entry to the object or list at the path. In a list, its key is its position. */
  | { type: 'insertEntry'; path: ItemPath; position: number; key: Step; data: LosslessValue; isOpen?: boolean };

export type Direction = 1 | -1;

export type ItemFormStore = Store<ItemFormState, ItemFormAction>;

/** Holds one item while its fields are edited. */
export function createItemFormStore(data: Item): ItemFormStore {
  return createStore(itemFormReducer, { data, editMode: undefined });
}

function itemFormReducer(state: ItemFormState, action: ItemFormAction): ItemFormState {
  const { data, dataOnCancel = data } = state;
  if (action.type === 'switchValue' && state.editMode) return state;
  if (action.type === 'setEditMode') return { data: action.editMode ? data : dataOnCancel, editMode: action.editMode };
  const changed = changeItem(data, action);
  if (action.type === 'insertEntry' && action.isOpen) {
    // Of a set or a list, the first entry is typed.
    const [first] = collectionOf(action.data)?.entries ?? [];
    const path = [...action.path, action.key, ...(first ? [first[0]] : [])];
    return { data: changed, editMode: { target: 'value', path }, dataOnCancel: data };
  }
  const next = action.type === 'updateDataOfPath' && action.next;
  const path = next ? simpleValueBeside(changed, action.path, next) : undefined;
  return { data: changed, editMode: path && { target: 'value', path } };
}

function changeItem(item: Item, action: Exclude<ItemFormAction, { type: 'setEditMode' }>): Item {
  const { path } = action;
  switch (action.type) {
    case 'insertEntry':
      return changeEntries(item, path, entries => entries.toSpliced(action.position, 0, [action.key, action.data]));
    case 'deletePath':
      return replaceEntry(item, path, () => []);
    case 'updateDataOfPath': {
      const changed = replaceEntry(item, path, ([step]) => [[step, action.data]]);
      // Who only looks at a value has not edited the item.
      return attributeValuesEqual(changed, item) ? item : changed;
    }
    case 'switchValue':
      return replaceEntry(item, path, ([step, value]) => [[step, !value]]);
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
