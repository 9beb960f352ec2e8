/*
 * Turns the movement of a pointer into new widths for a column. A press stores where it began,
 * each move reports a width measured from there, and losing the pointer ends it; the width itself
 * is kept by the owner.
 */
import { type MouseEvent, type PointerEvent, useRef } from 'react';
import { widthToFit } from './gridElements';

interface ResizeHandleProps {
  width: number;
  onResize: (width: number) => void;
}

/** The right edge of a column's heading. It can be dragged; a double click fits the column to what it holds. */
export function ResizeHandle({ width, onResize }: ResizeHandleProps) {
  const start = useRef<{ x: number; width: number }>(null);

  function grab(event: PointerEvent<HTMLElement>): void {
    if (event.button !== 0) return;
    event.preventDefault();
    // Moves keep coming here when the pointer leaves the narrow handle.
    event.currentTarget.setPointerCapture(event.pointerId);
    start.current = { x: event.clientX, width };
  }
  function drag({ clientX }: PointerEvent): void {
    // Counting from the start keeps limits and rounding from adding up: grabbed at 300 with width
    // 100, a pointer at 340 gives 140.
    if (start.current) onResize(start.current.width + clientX - start.current.x);
  }
  function fit({ currentTarget }: MouseEvent): void {
    const heading = currentTarget.closest('[role=columnheader]');
    if (heading) onResize(widthToFit(heading));
  }
  function release(): void {
    start.current = null;
  }

  return (
    <span
      aria-hidden
      data-resize-handle
      className="absolute inset-y-0 -right-1 z-1 w-2 cursor-col-resize touch-none after:absolute after:inset-y-0 after:left-[3px] after:w-0.5 hover:after:bg-accent active:after:bg-accent"
      onPointerDown={grab}
      onPointerMove={drag}
      onLostPointerCapture={release}
      onDoubleClick={fit}
    />
  );
}
