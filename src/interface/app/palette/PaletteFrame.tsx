import type { MouseEvent, ReactNode } from 'react';
import { useModalFocus } from '../../ui';

export interface PaletteFrameProps {
  onClose: () => void;
  children: ReactNode;
}

/** A dialog near the top of the window. Escape and a press beside it close it. */
export function PaletteFrame({ onClose, children }: PaletteFrameProps) {
  const { containerRef } = useModalFocus({ isOpen: true });

  function pressBackdrop(event: MouseEvent): void {
    if (event.target !== event.currentTarget) return;
    // What lies behind must not take the press.
    event.preventDefault();
    onClose();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the backdrop only takes what misses the dialog
    <div
      className="fixed inset-0 z-50 flex items-start justify-center bg-bubble/30 px-4 pt-[min(12vh,96px)] dark:bg-sunken/65"
      onKeyUp={event => event.key === 'Escape' && onClose()}
      onMouseDown={pressBackdrop}
    >
      <div
        ref={containerRef}
        role="dialog"
        aria-modal="true"
        aria-label="Command palette"
        className="flex w-full max-w-155 flex-col overflow-hidden rounded-panel border border-line bg-raised shadow-modal dark:border-line-strong"
      >
        {children}
      </div>
    </div>
  );
}
