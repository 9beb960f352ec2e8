/** For `onMouseDown`: a press beside the fields leaves the keyboard in the one where it was. Texts can still be marked. */
export function keepFocus(): void {
  const focused = document.activeElement;
  function giveBack(): void {
    const { activeElement } = document;
    const isLost = activeElement !== focused && activeElement?.contains(focused);
    if (isLost && focused instanceof HTMLElement && getSelection()?.isCollapsed !== false) {
      focused.focus({ preventScroll: true });
    }
  }
  addEventListener('mouseup', giveBack, { once: true });
}
