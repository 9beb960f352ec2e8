import { type FocusEvent, type KeyboardEvent, type MouseEvent, useRef } from 'react';
import { flushSync } from 'react-dom';
import { isModifierClick } from '../isModifierClick';
import { useStateOf } from '../useStateOf';

export interface ListRow {
  id: string;
  /** Found by its first letters when they are typed in the list. */
  text: string;
}

export interface RowKeysOptions<Row extends ListRow> {
  rows: readonly Row[];
  /** What the rows are about. When it changes, the list begins at its first row again. */
  subject: string;
  onChoose: (row: Row, inNewTab: boolean) => void;
}

/** Letters typed within this many milliseconds belong to one name. */
const TYPING_PAUSE = 700;
const PAGE_OF_ROWS = 10;

/**
 * Lets the mouse and the keyboard choose rows. One row, the active one, takes part in the Tab order.
 * A row needs its id in `data-row`, and a `tabIndex` of 0 when it is the active one and of -1 otherwise.
 * The active one must be in the document.
 */
export function useRowKeys<Row extends ListRow>({ rows, subject, onChoose }: RowKeysOptions<Row>) {
  const list = useRef<HTMLDivElement>(null);
  const typing = useRef({ text: '', time: 0 });
  const [active, setActive] = useStateOf(subject, () => ({ id: '', index: 0 }));
  const found = rows.findIndex(({ id }) => id === active.id);
  // A row that is gone leaves its place to the one that follows it.
  const activeIndex = found >= 0 ? found : Math.min(active.index, rows.length - 1);

  function moveTo(index: number): void {
    const row = rows[index];
    if (!row) return;
    flushSync(() => setActive({ id: row.id, index }));
    const element = list.current?.querySelector<HTMLElement>('[data-row][tabindex="0"]');
    element?.focus({ preventScroll: true });
    element?.scrollIntoView({ block: 'nearest' });
  }

  function rowAfterKey(key: string): number | undefined {
    const last = rows.length - 1;
    switch (key) {
      case 'ArrowDown':
        return Math.min(activeIndex + 1, last);
      case 'ArrowUp':
        return Math.max(activeIndex - 1, 0);
      case 'PageDown':
        return Math.min(activeIndex + PAGE_OF_ROWS, last);
      case 'PageUp':
        return Math.max(activeIndex - PAGE_OF_ROWS, 0);
      case 'Home':
        return 0;
      case 'End':
        return last;
      default:
        return key.length === 1 ? rowAfterLetter(key) : undefined;
    }
  }

  function rowAfterLetter(letter: string): number {
    const now = Date.now();
    const { text, time } = typing.current;
    const typed = now - time < TYPING_PAUSE ? text + letter : letter;
    typing.current = { text: typed, time: now };
    return findTypedRow(rows, typed, typed.length > 1 ? activeIndex : activeIndex + 1);
  }

  function onKeyDown(event: KeyboardEvent): void {
    // A button inside a row has keys of its own.
    if (!(event.target instanceof HTMLElement && event.target.dataset.row !== undefined)) return;
    const row = rows[activeIndex];
    if (row && (event.key === 'Enter' || event.key === ' ')) {
      event.preventDefault();
      onChoose(row, isModifierClick(event));
      return;
    }
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    const index = rowAfterKey(event.key);
    if (index === undefined) return;
    event.preventDefault();
    moveTo(index);
  }

  function onClick(event: MouseEvent): void {
    const id = rowIdAt(event.target);
    const row = rows.find(row => row.id === id);
    if (row) onChoose(row, isModifierClick(event));
  }

  function onFocus({ target }: FocusEvent): void {
    const id = rowIdAt(target);
    const index = rows.findIndex(row => row.id === id);
    if (index >= 0 && index !== activeIndex) setActive({ id: rows[index]?.id ?? '', index });
  }

  return { activeIndex, moveTo, listProps: { ref: list, onKeyDown, onClick, onFocus } };
}

function rowIdAt(target: EventTarget): string | undefined {
  return target instanceof Element ? target.closest<HTMLElement>('[data-row]')?.dataset.row : undefined;
}

/** The next row that begins with the typed letters, from `start` on and around the end; -1 when there is none. */
function findTypedRow(rows: readonly ListRow[], typed: string, start: number): number {
  const letters = typed.toLowerCase();
  for (let step = 0; step < rows.length; step++) {
    const index = (start + step) % rows.length;
    if (rows[index]?.text.toLowerCase().startsWith(letters)) return index;
  }
  return -1;
}
