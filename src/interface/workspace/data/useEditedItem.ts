import { useCallback, useState } from 'react';
import type { OpenedItem } from '../../../shared/protocol/windows';
import { platform } from '../../platform';
import type { TabRecord } from '../../state/tabs';

/** Opens JSON text for editing, and knows the item again when it is saved. */
export type EditItem = (text: string, opened: OpenedItem) => void;

/** The item that is open in the item editor, as JSON text. */
export function useEditedItem() {
  const [edited, setEdited] = useState({ isOpen: false, isAdding: false, text: '{}', opened: openedNow() });
  const edit = useCallback<EditItem>((text, opened) => setEdited({ isOpen: true, isAdding: false, text, opened }), []);
  const add = useCallback((text: string) => setEdited({ isOpen: true, isAdding: true, text, opened: openedNow() }), []);
  // The text stays while the dialog leaves the screen.
  const close = useCallback(() => setEdited(last => ({ ...last, isOpen: false })), []);
  return { ...edited, edit, add, close };
}

function openedNow(): OpenedItem {
  return { at: Date.now(), isWhole: true };
}

/** Opens a window of its own for the item. Only the desktop program has windows. */
export function openEditorWindow({ tablePath, key, schema }: TabRecord, item: string, opened: OpenedItem): void {
  platform.channelClient.send('EDIT_ITEM_IN_A_NEW_WINDOW', {
    item,
    opened,
    tablePath,
    tabKey: key,
    keySchema: schema?.KeySchema ?? [],
    attributeDefinitions: schema?.AttributeDefinitions ?? [],
  });
}
