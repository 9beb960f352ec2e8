export { CommandPalette, type CommandPaletteProps } from './CommandPalette';
export { formatShortcut } from './formatShortcut';
