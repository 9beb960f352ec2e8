import type { ReactNode } from 'react';
import { Button as AriaButton } from 'react-aria-components/Button';
import { classNames } from '../classNames';
import { droppedAttributes, type PassedAttributes, present } from '../passedAttributes';

export interface TooltipTriggerProps extends PassedAttributes {
  children: ReactNode;
  onPress?: (() => void) | undefined;
  className?: string | undefined;
}

/** Anchors a `Tooltip` to something that is no button by its looks, such as an icon next to a text. */
export function TooltipTrigger({ className, ...rest }: TooltipTriggerProps) {
  return (
    <AriaButton
      {...present(rest)}
      className={classNames('inline-flex cursor-default items-center rounded-[4px] text-faint', className)}
      render={domProps => <button {...droppedAttributes(rest)} {...domProps} />}
    />
  );
}
