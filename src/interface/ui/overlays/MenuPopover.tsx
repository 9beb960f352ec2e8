import { Popover, type PopoverProps } from 'react-aria-components/Popover';
import { classNames } from '../classNames';
import { floatingLook } from './overlayLook';

export interface MenuPopoverProps extends Omit<PopoverProps, 'className' | 'render'> {
  className?: string | undefined;
}

/** The floating frame of a menu. */
export function MenuPopover({ className, ...rest }: MenuPopoverProps) {
  return (
    <Popover
      {...rest}
      // It fades in by style alone and leaves at once, so the focus is back before the next key.
      shouldSkipAnimation
      className={classNames(floatingLook, 'flex min-w-44 max-w-80 flex-col', className)}
      // The menu inside says all there is to say; a dialog around it would be announced as a second thing.
      render={({ 'aria-label': _label, 'aria-labelledby': _labelledBy, ...domProps }) => (
        <div {...domProps} role="presentation" />
      )}
    />
  );
}
