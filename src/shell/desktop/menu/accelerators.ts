import type { Accelerator } from '../types';

type Modifier = 'control' | 'alt' | 'shift' | 'meta';

/** Keys by the mark on them whose `KeyboardEvent.key` changes with Shift and with the keyboard's language. */
const MARKED_KEYS: Record<string, string> = {
  '[': 'BracketLeft',
  ']': 'BracketRight',
  ',': 'Comma',
  '.': 'Period',
  '=': 'Equal',
  '-': 'Minus',
};

/** The keys that an accelerator such as "CmdOrCtrl+Shift+[" stands for. */
export function parseAccelerator(text: string, platform: NodeJS.Platform): Omit<Accelerator, 'id'> {
  const { key, modifiers } = splitAccelerator(text, platform);
  return {
    key: MARKED_KEYS[key] ?? key.toLowerCase(),
    control: modifiers.has('control'),
    meta: modifiers.has('meta'),
    shift: modifiers.has('shift'),
    alt: modifiers.has('alt'),
  };
}

/** How the platform's menus write an accelerator: "⇧⌘[" on macOS, "Ctrl+Shift+[" elsewhere. */
export function acceleratorLabel(text: string, platform: NodeJS.Platform): string {
  const { key, modifiers } = splitAccelerator(text, platform);
  const names: [Modifier, string][] =
    platform === 'darwin'
      ? [
          ['control', '⌃'],
          ['alt', '⌥'],
          ['shift', '⇧'],
          ['meta', '⌘'],
        ]
      : [
          ['control', 'Ctrl+'],
          ['alt', 'Alt+'],
          ['shift', 'Shift+'],
          ['meta', 'Win+'],
        ];
  return names.flatMap(([modifier, name]) => (modifiers.has(modifier) ? [name] : [])).join('') + key.replace('-', '−');
}

function splitAccelerator(text: string, platform: NodeJS.Platform): { key: string; modifiers: Set<Modifier> } {
  // A plus sign at the end is the key itself.
  const parts = text.split(/\+(?!$)/);
  const key = parts.pop() ?? '';
  return { key, modifiers: new Set(parts.map(part => modifierOf(part, platform))) };
}

function modifierOf(name: string, platform: NodeJS.Platform): Modifier {
  switch (name) {
    case 'CmdOrCtrl':
    case 'CommandOrControl':
      return platform === 'darwin' ? 'meta' : 'control';
    case 'Cmd':
      return 'meta';
    case 'Ctrl':
      return 'control';
    case 'Alt':
      return 'alt';
    case 'Shift':
      return 'shift';
    default:
      throw new Error(`An accelerator cannot have "${name}" before its key.`);
  }
}
