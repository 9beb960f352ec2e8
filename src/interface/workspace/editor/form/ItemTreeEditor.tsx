import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  useCallback,
  useMemo,
  useRef,
  useSyncExternalStore,
} from 'react';
import { flushSync } from 'react-dom';
import { tellStrayText } from '../../../state/strayText';
import { Button, EmptyState } from '../../../ui';
import { type FormRow, indexOfNamed, indexOfRow, listItemRows, rowIdOf, withNewEntry } from './formRows';
import { ItemFormContext, type RunItemFormAction } from './ItemFormContext';
import type { ItemFormStore, NewEntry } from './itemFormStore';
import { EntryRow } from './rows/EntryRow';
import { useFormRowsInView } from './useFormRowsInView';

const PAGE_OF_ROWS = 10;
const FIRST_ATTRIBUTE: NewEntry = { target: 'newKey', path: [], position: 0, data: '' };

/** Edits an item entry by entry. The tree takes one place in the Tab order; the arrow keys move between its rows. */
export function ItemTreeEditor({ store }: { store: ItemFormStore }) {
  const { data, editMode } = useSyncExternalStore(store.subscribe, store.getState);
  const entryRows = useMemo(() => listItemRows(data), [data]);
  const rows = editMode?.target === 'newKey' ? withNewEntry(entryRows, editMode) : entryRows;
  const openId = editMode && rowIdOf(editMode.path);
  const scrollArea = useRef<HTMLDivElement>(null);
  const { activeIndex, setActive, moveTo, height, measureRow, rowsInView } = useFormRowsInView(scrollArea, {
    rows,
    openId,
  });

  const run: RunItemFormAction = useCallback(
    action => {
      const before = store.getState();
      const isOpening = action.type === 'setEditMode' && action.editMode !== undefined;
      if (isOpening && before.editMode) {
        // What is typed there is not finished, and would be lost. What follows is not meant for it.
        scrollArea.current!.querySelector<HTMLElement>('[data-open-entry]')?.focus();
        return;
      }
      const index = rowIndexAt(document.activeElement);
      flushSync(() => store.dispatch(action));
      const { data, editMode } = store.getState();
      // Its row may be out of view, and takes the focus as soon as it is drawn.
      if (editMode?.target === 'value') flushSync(() => setActive(indexOfRow(listItemRows(data), editMode.path)));
      if (index === undefined || editMode) return;
      // A new entry that is cancelled goes away, and the focus to the row above it.
      const isTakenBack =
        action.type === 'setEditMode' && (before.editMode?.target === 'newKey' || before.data !== data);
      moveTo(indexOfNamed(action, data) ?? (isTakenBack ? index - 1 : index));
    },
    [store, moveTo, setActive],
  );

  /** The row whose value the first press of a double-click has met. That may close another entry, so that the rows move. */
  const pressedRow = useRef<FormRow>(undefined);
  function onMouseDown({ target, detail }: MouseEvent) {
    if (detail !== 1 || !(target instanceof Element)) return;
    const isOnValue = target.closest('[data-value]') && !target.closest('a, button, [data-open-entry]');
    pressedRow.current = isOnValue ? rows[rowIndexAt(target)!] : undefined;
  }

  /** As a cell of the table is opened. */
  function onDoubleClick() {
    const { path } = pressedRow.current ?? {};
    if (path) run({ type: 'setEditMode', editMode: { target: 'value', path } });
  }

  function onFocus({ target }: FocusEvent) {
    const index = rowIndexAt(target);
    if (index !== undefined) setActive(index);
  }

  function onKeyDown(event: KeyboardEvent) {
    // Fields and buttons have keys of their own.
    if (!(event.target instanceof Element && event.target.role === 'treeitem')) return;
    const index = indexAfterKey(event.key, activeIndex);
    if (index === undefined || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    moveTo(index);
  }

  return (
    <ItemFormContext value={run}>
      <div
        ref={scrollArea}
        data-autofocus=""
        // What is typed after a click below the rows is told as well.
        tabIndex={-1}
        className="min-h-0 flex-1 overflow-y-auto py-1 outline-none"
        onKeyDownCapture={tellStrayText}
      >
        <div
          role="tree"
          aria-label="Item"
          data-editing={editMode && ''}
          className="group/form relative"
          style={{ height }}
          onFocus={onFocus}
          onKeyDown={onKeyDown}
          onMouseDownCapture={onMouseDown}
          onDoubleClick={onDoubleClick}
        >
          {rowsInView.map(({ row, index, top }) => (
            <EntryRow
              key={row.id}
              ref={measureRow}
              row={row}
              index={index}
              top={top}
              isTabStop={index === activeIndex}
              openPart={openId === row.id ? editMode?.target : undefined}
            />
          ))}
        </div>
        {rows.length === 0 && (
          <EmptyState
            size="sm"
            title="This item has no attributes"
            actions={
              <Button size="xs" onClick={() => run({ type: 'setEditMode', editMode: FIRST_ATTRIBUTE })}>
                Add attribute
              </Button>
            }
          />
        )}
      </div>
    </ItemFormContext>
  );
}

function rowIndexAt(element: Element | null): number | undefined {
  const row = element?.closest<HTMLElement>('[role="treeitem"]');
  return row ? Number(row.dataset.index) : undefined;
}

function indexAfterKey(key: string, index: number): number | undefined {
  switch (key) {
    case 'ArrowDown':
      return index + 1;
    case 'ArrowUp':
      return index - 1;
    case 'PageDown':
      return index + PAGE_OF_ROWS;
    case 'PageUp':
      return index - PAGE_OF_ROWS;
    case 'Home':
      return 0;
    case 'End':
      return Number.POSITIVE_INFINITY;
    default:
      return undefined;
  }
}
