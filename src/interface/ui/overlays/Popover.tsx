import { type ReactNode, useContext } from 'react';
import { Dialog, DialogTrigger, OverlayTriggerStateContext } from 'react-aria-components/Dialog';
import { Popover as AriaPopover, type PopoverProps as AriaPopoverProps } from 'react-aria-components/Popover';
import { classNames } from '../classNames';
import { present } from '../passedAttributes';
import { floatingLook } from './overlayLook';

export interface PopoverProps {
  /** The trigger: a `Button` or an `IconButton`. */
  children: ReactNode;
  /** What the popover holds; as a function it is given a way to close the popover. */
  content: ReactNode | ((close: () => void) => ReactNode);
  /** Names the dialog that the popover is. */
  'aria-label': string;
  placement?: AriaPopoverProps['placement'] | undefined;
  isOpen?: boolean | undefined;
  onOpenChange?: ((isOpen: boolean) => void) | undefined;
  className?: string | undefined;
}

/** A small dialog anchored to the button that opens it. */
export function Popover({ children, isOpen, onOpenChange, ...dialog }: PopoverProps) {
  return (
    <DialogTrigger {...present({ isOpen, onOpenChange })}>
      {children}
      <PopoverDialog {...dialog} />
    </DialogTrigger>
  );
}

type PopoverDialogProps = Omit<PopoverProps, 'children' | 'isOpen' | 'onOpenChange'>;

function PopoverDialog({ content, 'aria-label': label, placement = 'bottom start', className }: PopoverDialogProps) {
  const trigger = useContext(OverlayTriggerStateContext);
  // Every bar has several, and nearly none of them is open.
  if (!trigger?.isOpen) return null;
  return (
    <AriaPopover
      placement={placement}
      offset={4}
      shouldSkipAnimation
      className={classNames(floatingLook, 'max-w-96', className)}
    >
      <Dialog aria-label={label} className="max-h-[inherit] overflow-auto p-3 outline-none">
        {({ close }) => (typeof content === 'function' ? content(close) : content)}
      </Dialog>
    </AriaPopover>
  );
}
