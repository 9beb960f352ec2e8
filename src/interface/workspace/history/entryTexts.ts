/*
 * Turns recorded changes and item keys into short texts for display. summarizeHistoryEntry first
 * settles the cases that need no comparison; otherwise diffAttributes finds the differences and
 * formatChangeLine words each of them. Values become canonical JSON before they are compared and
 * cut, so nested ones are handled like plain ones.
 */
import { startOfDifference } from '../../../shared/text/startOfDifference';
import { canonicalJson, type Item, type LosslessValue } from '../../../shared/values';
import type { ItemHistoryEntry } from '../types';
import { type AttributeChange, diffAttributes } from '../updates/diffAttributes';

const MAX_CHARACTERS = 60;
const MAX_CHANGES = 4;

/** A number with more digits than a plain one has. Texts have their quotation marks escaped. */
const LONG_NUMBER = /\{"\$number":"([^"]*)"\}/g;

const textOf = (value: LosslessValue | undefined) =>
  value === undefined ? '-' : canonicalJson(value).replace(LONG_NUMBER, '$1');

function shortened(text: string): string {
  // A text of 60 characters stays whole; one of 61 keeps its first 59 and gets the ellipsis, which
  // makes 60 again.
  return text.length > MAX_CHARACTERS ? `${text.slice(0, MAX_CHARACTERS - 1)}…` : text;
}

const shortValueText = (value: LosslessValue | undefined) => shortened(textOf(value));

/** Values that begin alike are shown from where they differ. */
function changeText(before: string, after: string): string {
  // Long texts with the same first 59 characters would look unchanged once cut, so only those that
  // still differ are shown from their start.
  if (shortened(before) !== shortened(after)) return `${shortened(before)} → ${shortened(after)}`;
  const start = startOfDifference(before, after, MAX_CHARACTERS);
  return `…${shortened(before.slice(start))} → …${shortened(after.slice(start))}`;
}

/** One change on one line: "total: 1 → 2". */
export function formatChangeLine({ attribute, type, before, after }: AttributeChange): string {
  switch (type) {
    case 'added':
      return `+${attribute}: ${shortValueText(after)}`;
    case 'removed':
      return `\u2212${attribute}: ${shortValueText(before)}`;
    case 'changed':
      return `${attribute}: ${changeText(textOf(before), textOf(after))}`;
  }
}

export function formatKeyText(key: Item): string {
  return Object.entries(key)
    .map(([name, value]) => `${name}=${shortValueText(value)}`)
    .join(', ');
}

/** Says in one line what happened to the item. */
export function summarizeHistoryEntry({ note, afterUnknown, before, after }: ItemHistoryEntry): string {
  if (note) return note;
  // Must precede the checks of the images: with a before and no after, the entry would read "Item
  // deleted".
  if (afterUnknown) return 'Updated (resulting image unknown)';
  if (after && !before) return 'Item created';
  if (before && !after) return 'Item deleted';
  const changes = diffAttributes(before, after);
  if (changes.length === 0) return 'No attribute changed';
  const lines = changes.slice(0, MAX_CHANGES).map(formatChangeLine).join(', ');
  // Six changes give the first four and "(+2 more)".
  return changes.length > MAX_CHANGES ? `${lines} (+${changes.length - MAX_CHANGES} more)` : lines;
}
