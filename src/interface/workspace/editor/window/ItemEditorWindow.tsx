/*
 * Shows one item in a window of its own and hands its saves to the main window. On mounting it
 * sends `EDITOR_READY`; `SET_DATA` then fills the state from which the editor is drawn. A save
 * passes through `saveItem`, which asks about changed keys, to `useRelayedSave`, whose state
 * returns to the editor as `isSaving` and `saveError`.
 */
import { useEffect, useState } from 'react';
import type { EditorData } from '../../../../shared/protocol/windows';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { type Item, ownMember } from '../../../../shared/values';
import { platform } from '../../../platform';
import { useStrayText } from '../../../state/strayText';
import { keepFocus, ToastContainer } from '../../../ui';
import { useIpcListener } from '../../../utils/useIpcListener';
import { ItemEditor } from '../ItemEditor';
import { rememberItemWindowText } from './itemWindowText';
import { useRelayedSave } from './useRelayedSave';

const NOTHING: EditorData = {
  tablePath: '',
  item: '{}',
  keySchema: [],
  attributeDefinitions: [],
  tabKey: '',
  opened: { at: 0, isWhole: false },
};

/** The whole page of a window for one item. What it saves waits in the main window like any other change. */
export function ItemEditorWindow() {
  const [{ item, tablePath, tabKey, keySchema, attributeDefinitions, opened }, setData] = useState(NOTHING);
  const { isSaving, saveError, clearError, save } = useRelayedSave();

  useIpcListener('SET_DATA', data => {
    // Starts from `NOTHING` and not from the previous state, so a field that the message omits
    // does not keep the last item's value.
    setData({ ...NOTHING, ...data });
    clearError();
    const { tableName } = parseTablePath(data.tablePath);
    document.title = tableName ? `Edit Item (${tableName})` : 'Edit Item';
  });
  useEffect(() => platform.channelClient.send('EDITOR_READY'), []);
  // The function returned by `rememberItemWindowText` serves as the effect's cleanup.
  useEffect(rememberItemWindowText, []);
  useStrayText();
  useEffect(() => {
    addEventListener('pointerdown', keepFocus);
    return () => removeEventListener('pointerdown', keepFocus);
  }, []);

  // Returns false when nothing was sent: a save is under way or the user declined. `isSaving` is
  // checked first, so no question is asked in vain.
  function saveItem(params: Item, orgItem: Item | undefined): boolean {
    const names = keySchema.map(key => key.AttributeName);
    if (isSaving || !confirmKeyChange(names.filter(name => isChanged(name, orgItem, params)))) return false;
    save({ params, orgItem, opened, tablePath, tabKey, keySchema });
    return true;
  }

  return (
    <>
      <ItemEditor
        modalless
        isVisible
        data={item}
        isPartial={!opened.isWhole}
        keySchema={keySchema}
        attributeDefinitions={attributeDefinitions}
        isSaving={isSaving}
        saveError={saveError}
        onSave={saveItem}
        onClose={() => {}}
      />
      <ToastContainer />
    </>
  );
}

/**
 * Compares as JSON, so 1 and "1" differ. `?? null` makes a missing member equal to null, and
 * without an original item each key that has a value counts as changed.
 */
function isChanged(name: string, before: Item = {}, after: Item): boolean {
  return JSON.stringify(ownMember(before, name) ?? null) !== JSON.stringify(ownMember(after, name) ?? null);
}

function confirmKeyChange(names: string[]): boolean {
  if (names.length === 0) return true;
  const attributes = `attribute${names.length > 1 ? 's' : ''} ${names.map(name => `"${name}"`).join(', ')}`;
  return confirm(
    `You changed the key ${attributes}.\n\nDynamoDB cannot rename keys, so this will be saved as a new item. If the table has the original item, that will be deleted. Continue?`,
  );
}
