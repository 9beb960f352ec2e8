import { type ComponentType, isValidElement, type ReactElement } from 'react';
import { classNames } from './classNames';

type IconProps = { className?: string; 'aria-hidden'?: boolean };

/** An icon component, which the kit sizes and colours, or a ready element (a spinner, a symbol), shown as it is. */
export type Icon = ComponentType<IconProps> | ReactElement;

/** By icon and class name. React doesn't draw the same element again, and there are icons on nearly every control. */
const elements = new Map<ComponentType<IconProps>, Map<string, ReactElement>>();

/** Draws `icon` at the size and in the colour of `className`; a ready element keeps its own. */
export function renderIcon(icon: Icon | undefined, className = 'size-4') {
  if (!icon || isValidElement(icon)) return icon;
  const IconComponent = icon;
  const elementsOfIcon = elements.get(icon) ?? new Map<string, ReactElement>();
  elements.set(icon, elementsOfIcon);
  const element = elementsOfIcon.get(className) ?? (
    <IconComponent aria-hidden className={classNames('shrink-0', className)} />
  );
  elementsOfIcon.set(className, element);
  return element;
}
