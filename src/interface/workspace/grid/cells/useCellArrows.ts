import { type KeyboardEvent, useRef } from 'react';

interface CellArrowsOptions {
  /** They lead to other cells also before something is typed. */
  isAmongCells: boolean;
  onArrow: (direction: 1 | -1, editor: Element) => void;
}

/**
 * As in a spreadsheet, the arrows lead on to other cells while a value is typed anew. Once the cursor was moved, they
 * belong to the text.
 */
export function useCellArrows({ isAmongCells, onArrow }: CellArrowsOptions) {
  const typing = useRef<'anew' | 'corrected'>(undefined);
  return {
    moveCursor(): void {
      typing.current = 'corrected';
    },
    /** What the key does in the field, beside what that does itself. */
    actionOf({
      key,
      target,
      currentTarget,
      shiftKey,
      altKey,
      ctrlKey,
      metaKey,
    }: KeyboardEvent): (() => void) | undefined {
      const isCommand = altKey || ctrlKey || metaKey;
      const isAnew = typing.current === 'anew';
      if (!isCommand && !shiftKey && (isAnew || (isAmongCells && !typing.current))) {
        // The cursor is at the end.
        if (key === 'ArrowDown') return () => onArrow(1, currentTarget);
        if (key === 'ArrowUp' && !(isAnew && hasLines(target))) return () => onArrow(-1, currentTarget);
      }
      // In a list, an arrow alone would choose another value.
      if (target instanceof HTMLSelectElement && !isCommand && key.startsWith('Arrow')) {
        return () => target.showPicker?.();
      }
      if (/^(?:Arrow|Home|End)/.test(key)) typing.current = 'corrected';
      else if (key.length === 1 && (!isCommand || key === 'v')) typing.current ??= 'anew';
      return undefined;
    },
  };
}

/** Whether the text takes several lines on the screen. */
function hasLines(target: EventTarget): boolean {
  if (!(target instanceof HTMLTextAreaElement)) return false;
  return target.scrollHeight >= 2 * Number.parseFloat(getComputedStyle(target).lineHeight);
}
