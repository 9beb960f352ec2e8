import type { ButtonHTMLAttributes } from 'react';

/**
 * What a native button needs besides while it is disabled. A press that began there would end in a click of its own when
 * the button is enabled a moment later: a double-click would do everything twice that is done at once.
 */
export function whileDisabled({ disabled }: ButtonHTMLAttributes<HTMLButtonElement>) {
  return disabled ? { onPointerDown: undefined } : {};
}
