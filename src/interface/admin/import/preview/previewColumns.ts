import type { ImportColumnType } from '../../../../shared/protocol/transfer';
import { type Item, ownMember } from '../../../../shared/values';
import { previewText } from './previewText';

/** One column of the file, with its texts and its width in pixels. */
export interface PreviewColumn {
  name: string;
  type: ImportColumnType;
  texts: string[];
  width: number;
}

const MIN_WIDTH = 100;
const MAX_WIDTH = 320;
const CHARACTER_WIDTH = 7;
/** The room beside a text, and beside the name of a type. */
const PADDING = 22;
const SELECT_PADDING = 44;

export function previewColumn(name: string, type: ImportColumnType, rows: readonly Item[]): PreviewColumn {
  const texts = rows.map(row => previewText(ownMember(row, name), type));
  const longest = texts.reduce((length, text) => Math.max(length, text.length), name.length);
  const needed = Math.max(longest * CHARACTER_WIDTH + PADDING, type.length * CHARACTER_WIDTH + SELECT_PADDING);
  return { name, type, texts, width: Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, needed)) };
}
