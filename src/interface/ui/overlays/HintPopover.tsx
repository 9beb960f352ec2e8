import { classNames } from '../classNames';
import { Popover, type PopoverProps } from './Popover';

/** An explanation that opens above its trigger when asked for. */
export function HintPopover({ placement = 'top', className, ...rest }: PopoverProps) {
  return <Popover {...rest} placement={placement} className={classNames('max-w-80 text-bar text-soft', className)} />;
}
