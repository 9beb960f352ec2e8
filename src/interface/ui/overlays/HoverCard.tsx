import type { ReactNode } from 'react';
import { Popover as AriaPopover, type PopoverProps as AriaPopoverProps } from 'react-aria-components/Popover';
import { PreviewTrigger } from 'react-aria-components/PreviewTrigger';
import { classNames } from '../classNames';
import { floatingLook } from './overlayLook';

export interface HoverCardProps {
  /** The trigger: a button of the kit or a `TooltipTrigger`. */
  children: ReactNode;
  content: ReactNode;
  'aria-label': string;
  placement?: NonNullable<AriaPopoverProps['placement']>;
  className?: string;
}

/** Shows more about its trigger while the pointer or the focus is on either; its text can be selected. */
export function HoverCard({
  children,
  content,
  'aria-label': label,
  placement = 'bottom start',
  className,
}: HoverCardProps) {
  return (
    <PreviewTrigger delay={500}>
      {children}
      <AriaPopover
        aria-label={label}
        placement={placement}
        offset={4}
        className={classNames(floatingLook, 'max-w-96 p-3', className)}
      >
        {content}
      </AriaPopover>
    </PreviewTrigger>
  );
}
