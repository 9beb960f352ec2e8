import type { MouseEvent } from 'react';

/**
 * For buttons that change data: of a double-click only the first click counts. The second one would do the same again, or
 * hit what has come to this place. While buttons are changing places, only the keyboard surely means this one.
 */
export function firstClick(action: () => void, hasJustMoved = () => false): (event: MouseEvent) => void {
  return ({ detail }) => {
    if (detail === 0 || (detail === 1 && !hasJustMoved())) action();
  };
}
