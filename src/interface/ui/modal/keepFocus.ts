/**
 * For `onPointerDown`: a press beside the fields, or on a disabled button, leaves the keyboard in the one where it was. Texts
 * can still be marked.
 */
export function keepFocus(): void {
  const focused = document.activeElement;
  function giveBack(): void {
    const frame = document.activeElement;
    // A row takes the keyboard from its own buttons. Suggestions would open again that the press has closed.
    const isLost = frame === document.body || (frame?.role === 'dialog' && focused?.role !== 'combobox');
    if (isLost && frame.contains(focused) && focused instanceof HTMLElement && getSelection()?.isCollapsed !== false) {
      focused.focus({ preventScroll: true });
    }
  }
  addEventListener('pointerup', giveBack, { once: true });
}
