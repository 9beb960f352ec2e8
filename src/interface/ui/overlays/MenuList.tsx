/*
 * Renders entries as a react-aria Menu and runs the onSelect of the chosen one. The key from
 * menuEntryKey is both React key and item id, so the id that onAction reports leads back to its
 * entry. An entry with a filled items list opens a further MenuList, which gets the same onClose
 * and popover class.
 */
import { Menu, Separator, SubmenuTrigger } from 'react-aria-components/Menu';
import { classNames } from '../classNames';
import { present } from '../passedAttributes';
import { MenuPopover } from './MenuPopover';
import { MenuRow } from './MenuRow';
import { type MenuEntry, menuEntryKey } from './menuEntries';
import { useRestingPointer } from './useRestingPointer';

export interface MenuListProps {
  items: MenuEntry[];
  'aria-label'?: string | undefined;
  className?: string | undefined;
  popoverClassName?: string | undefined;
  autoFocus?: 'first' | undefined;
  /** Runs after a choice in the list or in any of its submenus. */
  onClose?: (() => void) | undefined;
}

export function MenuList({ items, className, popoverClassName, ...rest }: MenuListProps) {
  const isPointerResting = useRestingPointer();
  // One icon reserves the column for every row of this list; a submenu decides for itself.
  const hasIconColumn = items.some(entry => entry.icon);

  function choose(key: string) {
    // Searches this list alone, so a submenu may reuse an id. The index has to be the one used for
    // rendering, since it can be part of the key, as in menu-entry-2. Of two equal keys the first
    // entry would win, so keys must be unique within a list.
    const chosen = items.find((entry, index) => entry.type !== 'separator' && menuEntryKey(entry, index) === key);
    chosen?.onSelect?.();
  }

  return (
    <Menu
      {...present(rest)}
      data-uui-menu
      onAction={key => choose(String(key))}
      className={classNames(
        // The popover is placed before it knows of a scroll bar: a broad one would reach over the edge of the window.
        'min-h-0 select-none overflow-y-auto p-1 outline-none [scrollbar-width:thin]',
        isPointerResting && 'pointer-events-none',
        className,
      )}
    >
      {items.map((entry, index) => {
        const key = menuEntryKey(entry, index);
        if (entry.type === 'separator') return <Separator key={key} id={key} className="my-1 h-px bg-line" />;
        const row = <MenuRow key={key} id={key} entry={entry} hasIconColumn={hasIconColumn} />;
        // A missing or empty list gives a plain row without a submenu.
        if (!entry.items?.length) return row;
        return (
          <SubmenuTrigger key={key}>
            {row}
            <MenuPopover placement="end top" offset={-4} className={popoverClassName}>
              <MenuList items={entry.items} popoverClassName={popoverClassName} onClose={rest.onClose} />
            </MenuPopover>
          </SubmenuTrigger>
        );
      })}
    </Menu>
  );
}
