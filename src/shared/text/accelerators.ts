type Modifier = 'control' | 'alt' | 'shift' | 'meta';

/** The keys of an accelerator, as keyboard events name them. */
export interface AcceleratorKeys extends Record<Modifier, boolean> {
  /**
   * `KeyboardEvent.code` where it has a dot or bracket on it ("BracketLeft", "Comma", "Equal", "Minus"),
   * else `KeyboardEvent.key` in lower case ("t", "pageup", "f5").
   */
  key: string;
}

/** Keys by the mark on them whose `KeyboardEvent.key` changes with Shift and with the keyboard's language. */
const MARKED_KEYS: Record<string, string> = {
  '[': 'BracketLeft',
  ']': 'BracketRight',
  ',': 'Comma',
  '.': 'Period',
  '=': 'Equal',
  '-': 'Minus',
};

const MODIFIER_NAMES: readonly [modifier: Modifier, name: string, macName: string][] = [
  ['control', 'Ctrl', '⌃'],
  ['alt', 'Alt', '⌥'],
  ['shift', 'Shift', '⇧'],
  ['meta', 'Win', '⌘'],
];

/** Keys whose names in an accelerator are not what is written on them. */
const KEY_NAMES: Record<string, string> = { '-': '−', Escape: 'Esc', Delete: 'Del' };
const MAC_KEY_NAMES: Record<string, string> = { '-': '−', Escape: 'Esc', Delete: '⌫', Enter: '↵' };

/** The keys that an accelerator such as "CmdOrCtrl+Shift+[" stands for. */
export function parseAccelerator(text: string, isMac: boolean): AcceleratorKeys {
  const { key, modifiers } = splitAccelerator(text, isMac);
  return {
    key: MARKED_KEYS[key] ?? key.toLowerCase(),
    control: modifiers.has('control'),
    meta: modifiers.has('meta'),
    shift: modifiers.has('shift'),
    alt: modifiers.has('alt'),
  };
}

/** How the system's programs write an accelerator: "⇧⌘[" on macOS, "Ctrl+Shift+[" elsewhere. */
export function acceleratorLabel(text: string, isMac: boolean): string {
  const { key, modifiers } = splitAccelerator(text, isMac);
  const names = MODIFIER_NAMES.filter(([modifier]) => modifiers.has(modifier));
  return isMac
    ? [...names.map(([, , macName]) => macName), MAC_KEY_NAMES[key] ?? key].join('')
    : [...names.map(([, name]) => name), KEY_NAMES[key] ?? key].join('+');
}

function splitAccelerator(text: string, isMac: boolean): { key: string; modifiers: Set<Modifier> } {
  // A plus sign at the end is the key itself.
  const parts = text.split(/\+(?!$)/);
  const key = parts.pop() ?? '';
  return { key, modifiers: new Set(parts.map(part => modifierOf(part, isMac))) };
}

function modifierOf(name: string, isMac: boolean): Modifier {
  switch (name) {
    case 'CmdOrCtrl':
    case 'CommandOrControl':
      return isMac ? 'meta' : 'control';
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
