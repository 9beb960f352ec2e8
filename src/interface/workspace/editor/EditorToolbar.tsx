/*
 * Draws the top row of the item editor, with the choice of view, the switch for DynamoDB JSON and
 * the size of the item. A text that is invalid locks the form and the switch, since both need a
 * value to work from.
 */
import { useMemo, useRef } from 'react';
import { SegmentedControl, Toggle } from '../../ui';
import type { Draft } from './draft';
import { focusItemText } from './focusItemText';
import { isJsonObject } from './text/editorText';
import { formatBytes } from './text/formatBytes';
import { itemSizeBytes } from './text/itemSize';
import type { ItemEditorState } from './useItemEditor';

interface EditorToolbarProps {
  editor: ItemEditorState;
  isPartial: boolean;
}

export function EditorToolbar({ editor, isPartial }: EditorToolbarProps) {
  const { draft, isInvalid, value, chooseView, switchDynamoJson } = editor;
  // The size is measured again only when the value changes, not at every render.
  const size = useMemo(() => sizeText(value), [value]);
  const toolbar = useRef<HTMLDivElement>(null);

  function choose(view: Draft['view']): void {
    chooseView(view);
    // The timeout lets React draw the chosen view before the focus moves into it. The toolbar may
    // be gone by then, hence the check.
    setTimeout(() => toolbar.current && focusItemText(toolbar.current));
  }

  return (
    <div ref={toolbar} className="flex shrink-0 items-center gap-4 border-line border-b px-3 py-2">
      <SegmentedControl
        aria-label="Item editor view"
        size="xs"
        options={[
          { value: 'json', label: 'JSON View' },
          { value: 'form', label: 'Form View', isDisabled: isInvalid },
        ]}
        value={draft.view}
        onChange={choose}
      />
      {draft.view === 'json' && (
        <Toggle
          label="DynamoDB JSON"
          isSelected={draft.isDynamoJson}
          isDisabled={isInvalid}
          onChange={switchDynamoJson}
        />
      )}
      {size && (
        <span className="ml-auto text-bar text-faint tabular-nums">{`${isPartial ? 'Size of the loaded attributes' : 'Item size'}: ${size}`}</span>
      )}
    </div>
  );
}

/** Nothing while the text holds no item that could be stored. */
function sizeText(value: unknown): string | undefined {
  // Measuring can throw for a value that DynamoDB could not hold. Without the catch, a half-typed
  // item would break the rendering of the toolbar.
  try {
    return isJsonObject(value) ? formatBytes(itemSizeBytes(value)) : undefined;
  } catch {
    return undefined;
  }
}
