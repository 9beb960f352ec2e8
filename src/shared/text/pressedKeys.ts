import type { AcceleratorKeys } from './accelerators';
import { isTextField } from './isTextField';

/** What of a keyboard event counts. */
export interface KeyPress {
  key: string;
  code: string;
  ctrlKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
  altKey: boolean;
}

/**
 * The accelerator that the user pressed. A text keeps the keys that make its last change again: the system has Control+Y
 * for that everywhere but on macOS.
 */
export function findPressed<A extends AcceleratorKeys>(
  accelerators: readonly A[],
  event: KeyPress & { composedPath(): readonly unknown[] },
  isMac: boolean,
): A | undefined {
  const isForText = isRedoKey(event, isMac) && isTextField(event.composedPath()[0]);
  return isForText ? undefined : findAccelerator(accelerators, event);
}

export function findAccelerator<A extends AcceleratorKeys>(accelerators: readonly A[], press: KeyPress): A | undefined {
  return accelerators.find(
    ({ key, control, meta, shift, alt }) =>
      control === press.ctrlKey &&
      meta === press.metaKey &&
      shift === press.shiftKey &&
      alt === press.altKey &&
      (key === press.code || key === keyName(press)),
  );
}

function isRedoKey(press: KeyPress, isMac: boolean): boolean {
  return !isMac && press.ctrlKey && !press.altKey && !press.shiftKey && keyName(press) === 'y';
}

/** On a keyboard without Latin letters, the letter that stands at the same place on one with them. */
export function keyName({ key, code }: KeyPress): string {
  const isForeignLetter = key.length === 1 && key > '\u007f' && /^Key[A-Z]$/.test(code);
  return (isForeignLetter ? code.slice(3) : key).toLowerCase();
}
