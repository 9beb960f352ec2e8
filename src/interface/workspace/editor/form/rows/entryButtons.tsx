/*
 * Draws the small icon buttons that add, edit, copy and delete entries in the item form. Apart
 * from copying, which puts text on the clipboard through `copyText`, a click only sends an action
 * to the `run` function from ItemFormContext, so the buttons need that context above them. Both
 * ways of inserting end in one shared button, which either inserts at once or asks for a key
 * first, depending on the collection.
 */
import type { LucideIcon } from 'lucide-react';
import Copy from 'lucide-react/icons/copy';
import Pencil from 'lucide-react/icons/pencil';
import Plus from 'lucide-react/icons/plus';
import Trash2 from 'lucide-react/icons/trash-2';
import { use } from 'react';
import { type ItemPath, type LosslessValue, numberText } from '../../../../../shared/values';
import { copyText } from '../../../../state/copyText';
import { firstClick, IconButton, type IconButtonProps } from '../../../../ui';
import type { FormRow } from '../formRows';
import { ItemFormContext } from '../ItemFormContext';
import type { NewEntry } from '../itemFormStore';
import { type Collection, collectionOf } from '../values/collections';

interface EntryButtonProps extends Omit<IconButtonProps, 'icon' | 'onClick'> {
  icon: LucideIcon;
  onClick: () => void;
}

/** After a click the entries below may have moved up: a second one at once would be for another entry. */
function EntryButton({ icon: EntryIcon, onClick, ...props }: EntryButtonProps) {
  // The spread comes first so that the icon, guarded handler, size and class below win over props
  // of the same name.
  return (
    <IconButton
      {...props}
      icon={<EntryIcon aria-hidden className="size-3.5" />}
      onClick={firstClick(onClick)}
      size="xs"
      className="my-0.5 size-6 group-data-editing/form:hidden"
    />
  );
}

interface InsertButtonProps {
  label: string;
  /** Of what the new entry joins. */
  kind: Collection['kind'];
  /**
   * Its `path` is that of the collection, not of the new entry.
   */
  entry: Omit<NewEntry, 'target'>;
}

/** Adds an entry. In an object, it needs a key first. */
function InsertButton({ label, kind, entry }: InsertButtonProps) {
  const run = use(ItemFormContext);
  function insert() {
    // Nothing is inserted yet: path, position and data wait in the edit mode for the key.
    // Elsewhere the position serves as key, and only a value that holds no others starts open.
    if (kind === 'object') run({ type: 'setEditMode', editMode: { target: 'newKey', ...entry } });
    else run({ type: 'insertEntry', key: entry.position, ...entry, isOpen: !collectionOf(entry.data) });
  }
  return <EntryButton icon={Plus} label={label} onClick={insert} />;
}

/** Adds a copy of the entry below it. */
export function InsertAfterButton({ row }: { row: FormRow }) {
  // A row at path ['tags', 1] with position 1 inserts into ['tags'] at position 2.
  const { path, value, parentKind, position } = row;
  return (
    <InsertButton
      label={`Insert entry after ${path.at(-1)}`}
      kind={parentKind}
      entry={{ path: path.slice(0, -1), position: position + 1, data: value }}
    />
  );
}

/** Adds an entry to an object or a list that has none, and so no row that offers it. */
export function FirstEntryButton({ path, value }: { path: ItemPath; value: LosslessValue }) {
  const collection = collectionOf(value);
  // Also ends here for a value that holds no others: its length is undefined, not 0.
  if (collection?.entries.length !== 0) return null;
  return (
    <InsertButton
      label={`Insert entry into ${path.at(-1)}`}
      kind={collection.kind}
      entry={{ path, position: 0, data: '' }}
    />
  );
}

export function KeyButtons({ path }: { path: ItemPath }) {
  const run = use(ItemFormContext);
  return (
    <EntryButton
      icon={Pencil}
      label="Edit key"
      tooltip="Edit the key"
      onClick={() => run({ type: 'setEditMode', editMode: { target: 'key', path } })}
    />
  );
}

export function ValueButtons({ path, value }: { path: ItemPath; value: LosslessValue }) {
  const run = use(ItemFormContext);
  // Undefined for booleans and null, which get no copy button; an empty string keeps its own.
  const text = typeof value === 'string' ? value : numberText(value);
  return (
    <>
      <EntryButton
        icon={Pencil}
        label="Edit value"
        tooltip="Edit the value"
        onClick={() => run({ type: 'setEditMode', editMode: { target: 'value', path } })}
      />
      {text !== undefined && (
        <EntryButton icon={Copy} label="Copy value" tooltip="Copy text" onClick={() => copyText(text)} />
      )}
      <EntryButton icon={Trash2} label="Delete value" onClick={() => run({ type: 'deletePath', path })} />
    </>
  );
}
