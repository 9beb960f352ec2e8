import type { KeyboardEvent, KeyboardEventHandler } from 'react';

/** The control primitives keep every Enter to themselves. One that the field had no use for is meant for the dialog. */
export function passEnterOn<E extends Element>(handler: KeyboardEventHandler<E> | undefined) {
  return (event: KeyboardEvent<E>) => {
    if (event.key !== 'Enter') return handler?.(event);
    const { stopPropagation } = event;
    event.stopPropagation = () => {};
    handler?.(event);
    event.stopPropagation = stopPropagation;
  };
}
