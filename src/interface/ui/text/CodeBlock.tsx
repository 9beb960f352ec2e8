/*
 * Draws a `pre` with a fixed look; the caller's attributes pass through, and its class names are
 * combined with that look.
 */
import type { ComponentPropsWithRef } from 'react';
import { classNames } from '../classNames';

/** Preformatted text that wraps long lines. */
export function CodeBlock({ className, ...rest }: ComponentPropsWithRef<'pre'>) {
  return (
    <pre
      {...rest}
      className={classNames('whitespace-pre-wrap p-3 font-code text-bar leading-[18px] wrap-anywhere', className)}
    />
  );
}
