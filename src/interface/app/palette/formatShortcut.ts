/** How a shortcut with the program's main modifier key is written on this system. */
export function formatShortcut(key: string, isShifted = false): string {
  if (navigator.userAgent.includes('Mac OS X')) return `${isShifted ? '⇧' : ''}⌘${key}`;
  return `Ctrl ${isShifted ? 'Shift ' : ''}${key}`;
}
