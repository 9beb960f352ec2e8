/*
 * Draws an icon as a button or, given an address, as a link, and wraps it in a tooltip if there is
 * a text for one. Both kinds take the same look, icon and accessible name from one set of props
 * and differ in the element rendered. The tooltip text doubles as the name, so a control without
 * it needs an `aria-label`.
 */
import type { MouseEvent, Ref } from 'react';
import { Button as AriaButton } from 'react-aria-components/Button';
import { Link } from 'react-aria-components/Link';
import { classNames } from '../classNames';
import { type Icon, renderIcon } from '../icons';
import { Tooltip, type TooltipPlacement } from '../overlays/Tooltip';
import { droppedAttributes, type PassedAttributes, present } from '../passedAttributes';
import { pressedLook, variantLook } from './buttonLook';
import { whileDisabled } from './whileDisabled';

export interface UtilityButtonProps extends PassedAttributes {
  icon: Icon;
  /** Also the accessible name, unless `aria-label` gives another. */
  tooltip?: string | undefined;
  /** A square of 28 px with a 16 px icon, or of 32 px with a 20 px icon (the default). */
  size?: 'xs' | 'sm' | undefined;
  color?: 'secondary' | 'tertiary' | undefined;
  tooltipPlacement?: TooltipPlacement | undefined;
  tooltipDelay?: number | undefined;
  isDisabled?: boolean | undefined;
  /** Makes the control a link. */
  href?: string | undefined;
  type?: 'button' | 'submit' | undefined;
  onClick?: ((event: MouseEvent) => void) | undefined;
  className?: string | undefined;
  /**
   * Set on the button only; the link branch does not pass it on.
   */
  ref?: Ref<HTMLButtonElement> | undefined;
}

/** The icon-only button with a built-in tooltip. */
export function UtilityButton({
  icon,
  tooltip,
  size = 'sm',
  color = 'secondary',
  tooltipPlacement = 'top',
  tooltipDelay,
  isDisabled = false,
  href,
  type = 'button',
  className,
  ref,
  ...rest
}: UtilityButtonProps) {
  // Spread before `domProps` in each of the render functions, so that on a clash the props from
  // React Aria win.
  const attributes = droppedAttributes(rest);
  const shared = {
    ...present({ ...rest, 'aria-label': rest['aria-label'] ?? tooltip }),
    isDisabled,
    className: classNames(
      'inline-flex shrink-0 select-none items-center justify-center border',
      'data-disabled:cursor-not-allowed data-disabled:opacity-50',
      size === 'xs' ? 'size-7 rounded-control' : 'size-8 rounded-field',
      variantLook[color],
      pressedLook,
      className,
    ),
    children: renderIcon(icon, size === 'xs' ? 'size-4' : 'size-5'),
  };
  // An empty address counts as none and gives a button. A disabled link gets no `href` and is
  // rendered as a span, so there is nothing left to follow.
  const control = href ? (
    <Link {...shared} {...(!isDisabled && { href })} render={isDisabled ? renderSpan : renderAnchor} />
  ) : (
    <AriaButton
      {...shared}
      {...present({ ref })}
      type={type}
      render={domProps => <button {...attributes} {...domProps} {...whileDisabled(domProps)} />}
    />
  );
  if (!tooltip) return control;
  return (
    <Tooltip
      title={tooltip}
      placement={tooltipPlacement}
      offset={size === 'xs' ? 4 : 6}
      isDisabled={isDisabled}
      {...present({ delay: tooltipDelay })}
    >
      {control}
    </Tooltip>
  );

  // These two can stand after the return because function declarations are hoisted. They read
  // `attributes` only when called, by which time it is set.
  function renderAnchor(domProps: object) {
    return <a {...attributes} {...domProps} />;
  }
  function renderSpan(domProps: object) {
    return <span {...attributes} {...domProps} />;
  }
}
