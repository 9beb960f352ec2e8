import ChevronRight from 'lucide-react/icons/chevron-right';
import type { ReactNode } from 'react';
import { classNames } from '../../../ui';

/** The row whose menu is open stays marked while the focus is in the menu. */
export const rowLook = classNames(
  'group cursor-default select-none rounded-control text-soft -outline-offset-2 hover:bg-hover hover:text-normal',
  'in-data-menu-open:[&[tabindex="0"]]:bg-hover',
);

/** The table that the tab shows: a tint with a bar at the left edge. */
export const selectedLook =
  'bg-selected font-medium text-normal hover:bg-selected before:absolute before:inset-y-1.5 before:left-0 before:w-0.5 before:rounded-full before:bg-accent-soft';

export function Chevron({ isExpanded }: { isExpanded: boolean }) {
  return <ChevronRight aria-hidden className={classNames('size-3 shrink-0 text-faint', isExpanded && 'rotate-90')} />;
}

/** A number or a word at the right end of a row. */
export function RowNote({ children }: { children: ReactNode }) {
  return <span className="shrink-0 font-normal text-faint text-small tabular-nums">{children}</span>;
}
