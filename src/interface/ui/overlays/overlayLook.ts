/** What floats over the page: menus, lists of choices, popovers. */
export const floatingLook =
  'rounded-field border border-line bg-raised text-normal shadow-menu outline-none transition-opacity duration-(--quick) starting:opacity-0 dark:border-line-strong';

/** One row of a menu or of a list of choices. The row that the keyboard is on also shows a ring. */
export const menuEntryLook =
  'flex h-7 cursor-default items-center gap-2 rounded-control px-2 font-medium outline-none ' +
  'data-focused:data-hovered:bg-hover data-open:bg-hover data-focus-visible:bg-hover ' +
  'data-focus-visible:outline-1 data-focus-visible:outline-solid data-focus-visible:-outline-offset-1 data-focus-visible:outline-focus ' +
  'data-disabled:opacity-45';
