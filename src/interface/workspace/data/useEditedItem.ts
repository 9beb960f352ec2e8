import { useCallback, useState } from 'react';
import type { OpenedItem } from '../../../shared/protocol/windows';
import { platform } from '../../platform';
import type { TabRecord } from '../../state/tabs';

/** The item that is open in the item editor, as JSON text. */
export function useEditedItem() {
  const [edited, setEdited] = useState({ isOpen: false, isAdding: false, text: '{}' });
  const open = useCallback((text: string, isAdding = false) => setEdited({ isOpen: true, isAdding, text }), []);
  // The text stays while the dialog leaves the screen.
  const close = useCallback(() => setEdited(last => ({ ...last, isOpen: false })), []);
  return { ...edited, open, close };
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
