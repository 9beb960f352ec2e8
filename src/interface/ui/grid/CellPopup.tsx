import { type ReactNode, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { keepInside } from '../modal/modalKeys';
import { floatingLook } from '../overlays/overlayLook';
import type { ColumnLayout } from './columnLayout';
import { activeCellOf, cellElementAt } from './gridElements';
import { viewOf } from './gridWindow';
import { placePopup } from './placePopup';
import type { CellPosition } from './types';

export interface GridPopup {
  /** Another one for each that is opened. */
  id: number;
  position: CellPosition;
  'aria-label': string;
  /** Grows when the popup is to take the focus back, with the cursor where it was. */
  returns?: number | undefined;
  /** The element with the attribute `data-autofocus` gets the focus. */
  content: ReactNode;
  /** Escape, or a press anywhere else but on the cell or on something with the attribute `data-keeps-popup`. */
  onDismiss: (isByKey: boolean) => void;
}

interface CellPopupProps<Row> extends Omit<GridPopup, 'id'> {
  scroller: RefObject<HTMLElement | null>;
  layout: ColumnLayout<Row>;
}

/** A small dialog at a cell. It scrolls with the cells and leaves the others in reach. */
export function CellPopup<Row>({
  scroller,
  layout,
  position,
  content,
  returns,
  onDismiss,
  'aria-label': label,
}: CellPopupProps<Row>) {
  const popup = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState({ left: 0, top: 0 });
  const { rowIndex, columnIndex } = position;

  useLayoutEffect(() => {
    const frozen = layout.frozen[columnIndex];
    const column = frozen ?? layout.free[columnIndex - layout.frozen.length];
    if (!column) return undefined;
    const element = popup.current!;
    const findPlace = () =>
      placePopup(viewOf(scroller.current!), element.getBoundingClientRect(), {
        column,
        isFrozen: frozen !== undefined,
        rowIndex,
      });
    setPlace(findPlace());
    // It grows with the text that is typed in it.
    const sizes = new ResizeObserver(() => {
      flushSync(() => setPlace(findPlace()));
      // It comes back from behind another tab, where it has lost the focus.
      if (!element.contains(document.activeElement) && document.activeElement?.contains(element))
        fieldOf(element)?.focus({ preventScroll: true });
    });
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [scroller, layout, rowIndex, columnIndex]);

  useEffect(() => {
    const field = fieldOf(popup.current!);
    field?.focus({ preventScroll: true });
    if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select();
  }, []);

  // Whatever has closed it, the keyboard goes on in the rows.
  useLayoutEffect(() => {
    const element = popup.current!;
    const grid = scroller.current!;
    return () => {
      if (element.contains(document.activeElement)) activeCellOf(grid)?.focus({ preventScroll: true });
    };
  }, [scroller]);

  useEffect(() => {
    const element = popup.current!;
    if (returns && !element.contains(document.activeElement)) fieldOf(element)?.focus({ preventScroll: true });
  }, [returns]);

  const onPress = useEffectEvent((event: MouseEvent) => {
    const { target } = event;
    if (!(target instanceof Element)) return;
    if (cellElementAt(scroller.current!, position)?.contains(target)) event.preventDefault();
    // Notices lie over everything and belong to nothing.
    else if (!popup.current!.contains(target) && !target.closest('[data-react-aria-top-layer], [data-keeps-popup]')) {
      onDismiss(false);
    }
  });
  useEffect(() => {
    const listener = (event: MouseEvent) => onPress(event);
    document.addEventListener('mousedown', listener, true);
    return () => document.removeEventListener('mousedown', listener, true);
  }, []);

  return (
    <div
      ref={popup}
      role="dialog"
      aria-label={label}
      className={`${floatingLook} absolute z-4 w-max cursor-auto select-text`}
      style={place}
      // A text field has a menu of its own.
      onContextMenu={event => event.stopPropagation()}
      onKeyDown={event => {
        if (event.key === 'Escape') onDismiss(true);
        if (event.key === 'Tab') keepInside(event.nativeEvent, popup.current!);
      }}
    >
      {content}
    </div>
  );
}

function fieldOf(popup: HTMLElement): HTMLElement | null {
  return popup.querySelector<HTMLElement>('[data-autofocus]');
}
