/*
 * Frames a panel whose width belongs to the parent: a drag or a key press works out a new width,
 * reports it through onResize and waits to get it back as a prop. A drag lives in a ref from
 * pointer down to pointer up, and onResizeEnd then tells the width to keep. Both ways pass through
 * clampSidebarWidth, which callers can also use for widths they have stored.
 */
import { type KeyboardEvent, type PointerEvent, type PropsWithChildren, useId, useRef } from 'react';

const MIN_WIDTH = 220;
const MAX_WIDTH = 600;
const KEY_STEP = 20;

export interface ResizableSidebarProps {
  /** In pixels. */
  width: number;
  /** Called with every width on the way. */
  onResize: (width: number) => void;
  /** Called with the last one. */
  onResizeEnd: (width: number) => void;
}

/** The frame of a side panel, whose right edge can be dragged, or moved with the arrow keys. */
export function ResizableSidebar({ children, width, onResize, onResizeEnd }: PropsWithChildren<ResizableSidebarProps>) {
  const id = useId();
  const panel = useRef<HTMLDivElement>(null);
  // The drag that runs, or null. It is a ref because the handlers need the latest width at once
  // and no drawing depends on it.
  const drag = useRef<{ pointerId: number; startX: number; startWidth: number; width: number }>(null);

  /** In a small window the panel is narrower than the user made it. */
  const shownWidth = () => panel.current?.offsetWidth || width;

  function startDrag(event: PointerEvent<HTMLElement>): void {
    // A second pointer must not take over a drag that runs, and other buttons than the main one
    // start none.
    if (event.button !== 0 || drag.current) return;
    // The handle is only 7 pixels wide: with the capture, moves still arrive when the pointer has
    // left it.
    event.currentTarget.setPointerCapture(event.pointerId);
    const startWidth = shownWidth();
    drag.current = { pointerId: event.pointerId, startX: event.clientX, startWidth, width: startWidth };
  }
  function moveEdge({ pointerId, clientX }: PointerEvent): void {
    if (drag.current?.pointerId !== pointerId) return;
    const { startWidth, startX } = drag.current;
    // Measured from the start and not from the last move, so clamping adds up no error: from 300
    // at x 310, a pointer at x 350 gives 340, one at x 700 gives 690 and so 600.
    drag.current.width = clampSidebarWidth(startWidth + clientX - startX);
    onResize(drag.current.width);
  }
  function endDrag({ pointerId }: PointerEvent): void {
    // Letting go also ends the capture, so this runs twice for one drag. The second call finds
    // null and reports nothing.
    if (drag.current?.pointerId !== pointerId) return;
    onResizeEnd(drag.current.width);
    drag.current = null;
  }
  function pressKey(event: KeyboardEvent): void {
    const target = widthAfterKey(event.key, shownWidth());
    // Other keys keep their default, so that Tab still leaves the handle.
    if (target === undefined) return;
    event.preventDefault();
    // A key press is a whole drag in one step, hence both calls.
    onResize(target);
    onResizeEnd(target);
  }

  return (
    <div
      ref={panel}
      className="relative flex max-w-[40vw] shrink-0 flex-col border-line border-r bg-panel"
      style={{ width }}
    >
      <div id={id} className="flex min-h-0 flex-1 flex-col">
        {children}
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a rule cannot be moved */}
      <div
        role="separator"
        tabIndex={0}
        aria-label="Resize sidebar"
        aria-orientation="vertical"
        aria-controls={id}
        aria-valuemin={MIN_WIDTH}
        aria-valuemax={MAX_WIDTH}
        aria-valuenow={width}
        className="absolute inset-y-0 -right-1 z-10 w-[7px] cursor-col-resize touch-none transition-colors delay-100 after:absolute after:inset-y-0 after:left-[3px] after:w-0.5 hover:after:bg-accent active:after:bg-accent"
        onPointerDown={startDrag}
        onPointerMove={moveEdge}
        onPointerUp={endDrag}
        onPointerCancel={endDrag}
        onLostPointerCapture={endDrag}
        onKeyDown={pressKey}
      />
    </div>
  );
}

/** The nearest width that a side panel may have. */
export function clampSidebarWidth(width: number): number {
  // Rounds first, then applies the limits: 219.6 becomes 220, and 950 becomes 600.
  return Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, Math.round(width)));
}

function widthAfterKey(key: string, width: number): number | undefined {
  const widths: Record<string, number> = {
    ArrowLeft: width - KEY_STEP,
    ArrowRight: width + KEY_STEP,
    Home: MIN_WIDTH,
    End: MAX_WIDTH,
  };
  // Undefined for a key that moves nothing. ArrowRight at 590 asks for 610 and gets 600.
  const target = widths[key];
  return target && clampSidebarWidth(target);
}
