/*
 * Draws one menu row: icon column, label, shortcut and, if the entry has a submenu, an arrow. It
 * keeps no state and does not run onSelect; MenuList does that, finding the entry by the id set
 * here.
 */
import ChevronRight from 'lucide-react/icons/chevron-right';
import { MenuItem } from 'react-aria-components/Menu';
import { classNames } from '../classNames';
import { renderIcon } from '../icons';
import { present } from '../passedAttributes';
import type { MenuEntry } from './menuEntries';
import { menuEntryLook } from './overlayLook';

export interface MenuRowProps {
  /**
   * Must equal the entry's menuEntryKey, or a choice finds nothing. It also stands in as
   * textValue, which react-aria uses for typing ahead, when the label is an element.
   */
  id: string;
  entry: MenuEntry;
  /** Keeps the icons' column free, so that the labels of one menu line up. */
  hasIconColumn: boolean;
}

export function MenuRow({ id, entry, hasIconColumn }: MenuRowProps) {
  // With danger the icon drops its faint colour and takes on the row's warning colour.
  const { label, icon, shortcut, isDisabled = false, danger, testId, className, items } = entry;
  return (
    <MenuItem
      id={id}
      textValue={typeof label === 'string' ? label : id}
      isDisabled={isDisabled}
      {...present({ 'data-testid': testId })}
      className={classNames(menuEntryLook, danger && 'text-bad', className)}
    >
      {hasIconColumn && (
        <span className={classNames('flex size-4 shrink-0 items-center justify-center', !danger && 'text-faint')}>
          {renderIcon(icon)}
        </span>
      )}
      <span title={typeof label === 'string' ? label : undefined} className="min-w-0 flex-1 truncate">
        {label}
      </span>
      {shortcut && <span className="shrink-0 pl-4 font-normal text-faint text-small">{shortcut}</span>}
      {items?.length ? <ChevronRight aria-hidden className="-mr-0.5 size-3.5 shrink-0 text-faint" /> : null}
    </MenuItem>
  );
}
