import { use } from 'react';
import { KeyEditor } from '../fields/KeyEditor';
import type { FormRow } from '../formRows';
import { ItemFormContext } from '../ItemFormContext';
import { collectionOf } from '../values/collections';
import { KeyButtons } from './entryButtons';
import { KeyView } from './KeyView';

interface KeyCellProps {
  /** Of the element with the key. */
  id: string;
  row: FormRow;
  isOpen: boolean;
  hasButtons: boolean;
}

export function KeyCell({ id, row, isOpen, hasButtons }: KeyCellProps) {
  const run = use(ItemFormContext);
  const { path, value, siblings, position, isNew = false } = row;

  function update(key: string) {
    if (isNew) run({ type: 'insertEntry', path: path.slice(0, -1), position, key, data: value });
    else run({ type: 'updateKeyOfPath', path, key });
  }

  function goOn(key: string) {
    update(key);
    if (!collectionOf(value)) {
      run({ type: 'setEditMode', editMode: { target: 'value', path: [...path.slice(0, -1), key] } });
    }
  }

  if (isOpen || isNew) {
    return (
      <KeyEditor
        currentKey={String(path.at(-1))}
        siblings={siblings}
        onUpdate={update}
        onNext={goOn}
        // A new entry goes away, and the focus back to the row above it.
        onCancel={() => run({ type: 'setEditMode', editMode: undefined }, isNew ? -1 : 0)}
      />
    );
  }
  return (
    <>
      <KeyView id={id} path={path} />
      {hasButtons && row.parentKind === 'object' && <KeyButtons path={path} />}
    </>
  );
}
