import { type ComponentType, isValidElement, type ReactElement } from 'react';
import { classNames } from './classNames';

type IconProps = { className?: string; 'aria-hidden'?: boolean };

/** An icon component, which the kit sizes and colours, or a ready element (a spinner, a symbol), shown as it is. */
export type Icon = ComponentType<IconProps> | ReactElement;

/** Draws `icon` at the size and in the colour of `className`; a ready element keeps its own. */
export function renderIcon(icon: Icon | undefined, className = 'size-4') {
  if (!icon || isValidElement(icon)) return icon;
  const IconComponent = icon;
  return <IconComponent aria-hidden className={classNames('shrink-0', className)} />;
}
