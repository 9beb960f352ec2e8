import { useEffect, useRef } from 'react';
import { focusSelectedTab } from './focusSelectedTab';

/**
 * Lets the keyboard go on in the selected tab when the control that had it is gone with a change of `view`: a button
 * leaves the window with the notice around it, a field is hidden with its tab.
 */
export function useKeptKeyboard(view: string, goOn = focusSelectedTab): void {
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every other view may have taken the focused control away
  useEffect(() => {
    if (!isFirst.current && isKeyboardLost()) goOn();
    isFirst.current = false;
  }, [view]);
}

/** A control that was just hidden keeps the focus for a moment. */
function isKeyboardLost(): boolean {
  const { activeElement, body } = document;
  return activeElement === body || Boolean(activeElement?.closest('[hidden]'));
}
