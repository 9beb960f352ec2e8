/*
 * Opens a menu of entries at its trigger and holds the open state for it. MenuTrigger changes that
 * state through setOpen, and useSecondaryClick is given a callback that clears it. While it is
 * false, neither the popover nor the list is rendered.
 */
import { type ReactNode, useCallback, useState } from 'react';
import { MenuTrigger } from 'react-aria-components/Menu';
import { MenuList } from './MenuList';
import { MenuPopover, type MenuPopoverProps } from './MenuPopover';
import type { MenuEntry } from './menuEntries';
import { useSecondaryClick } from './useSecondaryClick';

export interface DropdownMenuProps {
  /** The trigger: a `Button` or an `IconButton`. */
  children: ReactNode;
  items: MenuEntry[];
  'aria-label'?: string;
  placement?: NonNullable<MenuPopoverProps['placement']>;
  /**
   * Reaches the outermost list only, whereas popoverClassName is handed down to the popovers of
   * submenus too.
   */
  className?: string;
  popoverClassName?: string;
}

export function DropdownMenu({
  children,
  items,
  'aria-label': label = 'Menu',
  placement = 'bottom start',
  className,
  popoverClassName,
}: DropdownMenuProps) {
  const [isOpen, setOpen] = useState(false);
  // Stays the same function over all renders, so an effect that depends on it is not run again.
  const close = useCallback(() => setOpen(false), []);
  useSecondaryClick(isOpen, close);
  return (
    <MenuTrigger isOpen={isOpen} onOpenChange={setOpen}>
      {children}
      {isOpen && (
        <MenuPopover placement={placement} offset={4} className={popoverClassName}>
          <MenuList items={items} aria-label={label} className={className} popoverClassName={popoverClassName} />
        </MenuPopover>
      )}
    </MenuTrigger>
  );
}
