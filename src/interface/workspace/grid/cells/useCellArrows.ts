import { type KeyboardEvent, useRef } from 'react';

const DIRECTIONS: Partial<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowUp: -1 };

interface CellArrowsOptions {
  /** The arrows have no use in a number. */
  isNumber: boolean;
  /** They lead to other cells also before something is typed. */
  isAmongCells: boolean;
  /** Without `isTyping`, it isn't sure that the next text is meant for the other cell. */
  onArrow: (direction: 1 | -1, isTyping: boolean, editor: Element) => void;
}

/**
 * As in a spreadsheet, the arrows lead on to other cells while values are typed anew. Once the cursor was moved, they
 * belong to the text, up to its end.
 */
export function useCellArrows({ isNumber, isAmongCells, onArrow }: CellArrowsOptions) {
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
      const direction = !isCommand && !shiftKey && DIRECTIONS[key];
      if (direction) {
        const isTyping =
          isNumber || (isAnew && (direction > 0 || !hasLines(target))) || (isAmongCells && !typing.current);
        if (isTyping || isAtEnd(target, direction)) return () => onArrow(direction, isTyping, currentTarget);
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

function isAtEnd(target: EventTarget, direction: 1 | -1): boolean {
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return false;
  return direction > 0 ? target.selectionEnd === target.value.length : target.selectionStart === 0;
}
