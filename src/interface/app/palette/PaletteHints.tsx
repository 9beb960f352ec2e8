/*
 * Draws a fixed row of key hints, with the key names written by the shared shortcut formatter.
 */
import { Kbd } from '../../ui';
import { formatShortcut } from '../../utils/shortcuts';

/** The keys of the palette, at its foot. */
export function PaletteHints() {
  // These are only labels: the keys are handled in CommandPalette and PaletteFrame, so a change
  // there must be repeated here.
  const hints: [keys: string[], effect: string][] = [
    [['↑', '↓'], 'Navigate'],
    [[formatShortcut('Enter')], 'Open'],
    [[formatShortcut('CmdOrCtrl+Enter')], 'New tab'],
    [[formatShortcut('Escape')], 'Close'],
  ];
  return (
    <div className="flex gap-4 border-line border-t bg-panel px-4 py-2 text-faint text-small">
      {hints.map(([keys, effect]) => (
        <span key={effect} className="flex items-center gap-1">
          {keys.map(key => (
            <Kbd key={key}>{key}</Kbd>
          ))}{' '}
          {effect}
        </span>
      ))}
    </div>
  );
}
