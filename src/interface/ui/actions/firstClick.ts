import type { MouseEvent } from 'react';

/**
 * For buttons that change data: of a double-click only the first click counts. The second one would do the same again, or
 * hit what has come to this place.
 */
export function firstClick(action: () => void): (event: MouseEvent) => void {
  return ({ detail }) => {
    if (detail <= 1) action();
  };
}
