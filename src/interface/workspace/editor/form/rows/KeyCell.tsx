import { use } from 'react';
import { attributeTypeOf } from '../../../../../shared/values';
import { getSelectedTab, TabsContext } from '../../../../state/tabs';
import { typesIn } from '../../../paths/earlierItems';
import { KeyEditor } from '../fields/KeyEditor';
import type { FormRow } from '../formRows';
import { ItemFormContext } from '../ItemFormContext';
import { collectionOf } from '../values/collections';
import { BEGUN_COLLECTIONS, valueOfType } from '../values/valueKinds';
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
  const tabs = use(TabsContext.storeContext);
  const { path, value, siblings, position, isNew = false } = row;
  const parent = path.slice(0, -1);

  /** The new entry is a copy of the one above it, unless the loaded items all have another type there. */
  function insert(key: string, isOpen: boolean) {
    const { data: loaded, tablePath = '' } = getSelectedTab(tabs.getState()) ?? {};
    const commonType = typesIn(tablePath, loaded?.Items)([...parent, key]);
    const data = valueOfType(commonType, value);
    // Who goes on to the value means to type one, which a switch doesn't take.
    const isNoField = collectionOf(data) !== undefined || (typeof data === 'boolean' && commonType !== 'BOOL');
    const collection = commonType && BEGUN_COLLECTIONS[commonType];
    const begun = collection ?? (isNoField ? '' : data);
    // No copy of the entry above could be meant.
    const opens = isOpen || (collection !== undefined && attributeTypeOf(data) !== commonType);
    run({ type: 'insertEntry', path: parent, position, key, data: opens ? begun : data, isOpen: opens });
  }

  function update(key: string) {
    if (isNew) insert(key, false);
    else run({ type: 'updateKeyOfPath', path, key });
  }

  function goOn(key: string) {
    if (isNew) return insert(key, true);
    update(key);
    if (!collectionOf(value)) run({ type: 'setEditMode', editMode: { target: 'value', path: [...parent, key] } });
  }

  if (isOpen || isNew) {
    return (
      <KeyEditor
        currentKey={String(path.at(-1))}
        siblings={siblings}
        onUpdate={update}
        onNext={goOn}
        onCancel={() => run({ type: 'setEditMode', editMode: undefined })}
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
