/*
 * Small pieces of text that differ only in their default tag and their look. Each hands both to
 * `drawText`, which builds the element. A caller that passes `as` swaps the tag, and the accepted
 * attributes change with it.
 */
import { type ComponentPropsWithRef, createElement, type ElementType } from 'react';
import { classNames } from '../classNames';

/** `as` names another element to draw the text on. */
type TextPieceProps<Element extends ElementType> = { as?: Element; className?: string | undefined } & Omit<
  ComponentPropsWithRef<Element>,
  'as' | 'className'
>;

export function Heading<Element extends ElementType = 'h3'>({ as, ...rest }: TextPieceProps<Element>) {
  return drawText(as ?? 'h3', 'font-semibold text-title leading-tight', rest);
}

/** Names a group of a form or a panel; also serves as a `label`. */
export function SectionLabel<Element extends ElementType = 'span'>({ as, ...rest }: TextPieceProps<Element>) {
  return drawText(as ?? 'span', 'font-semibold text-faint text-small uppercase tracking-wider', rest);
}

export function HelperText<Element extends ElementType = 'p'>({ as, ...rest }: TextPieceProps<Element>) {
  return drawText(as ?? 'p', 'text-bar text-faint', rest);
}

/** A key cap. */
export function Kbd<Element extends ElementType = 'kbd'>({ as, ...rest }: TextPieceProps<Element>) {
  const look =
    'inline-flex h-5 min-w-5 items-center justify-center rounded-[5px] border border-line-strong bg-panel px-1 font-medium font-ui text-small text-soft';
  return drawText(as ?? 'kbd', look, rest);
}

/**
 * Takes `className` out of the other properties, so that the caller's classes are combined with
 * the look.
 */
function drawText(element: ElementType, look: string, { className, ...rest }: { className?: string | undefined }) {
  // `className` has to follow the spread: the later key wins.
  return createElement(element, { ...rest, className: classNames(look, className) });
}
