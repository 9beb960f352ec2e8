import type { TableListEntry } from '../../../state/tabs';

export interface FuzzyScoreOptions {
  /** Also takes texts that hold the letters of the query in its order, with others between them. */
  subsequence?: boolean;
}

/** How well the text suits the query; 0 when it does not. Whole names, beginnings and starts of words come first. */
export function fuzzyScore(text: string, query: string, { subsequence = true }: FuzzyScoreOptions = {}): number {
  if (!query) return 1;
  const letters = text.toLowerCase();
  const sought = query.toLowerCase();
  if (letters === sought) return 1000;
  const length = Math.min(text.length, 60) / 60;
  const position = letters.indexOf(sought);
  if (position === 0) return 800 - 100 * length;
  if (position > 0) return (isWordStart(text, position) ? 600 : 400) - Math.min(position, 40) - 50 * length;
  const scattered = subsequence ? matchScattered(text, letters, sought) : undefined;
  if (!scattered) return 0;
  return Math.max(1, 200 - Math.min(scattered.gaps, 100) + 10 * scattered.wordStarts - 50 * length);
}

/** How well a table suits one word: by its name, or else by where it is. */
export function termScore({ profile, region, tableName }: TableListEntry, term: string): number {
  const score = fuzzyScore(tableName, term);
  if (score > 0) return score + 100;
  return fuzzyScore(`${profile} / ${region} / ${tableName}`, term, { subsequence: false });
}

/** Finds the sought letters one after the other and counts those skipped between them; nothing when one is missing. */
function matchScattered(text: string, letters: string, sought: string) {
  let gaps = 0;
  let wordStarts = 0;
  let next = 0;
  for (const letter of sought) {
    const position = letters.indexOf(letter, next);
    if (position < 0) return undefined;
    if (next > 0) gaps += position - next;
    if (isWordStart(text, position)) wordStarts++;
    next = position + letter.length;
  }
  return { gaps, wordStarts };
}

function isWordStart(text: string, position: number): boolean {
  const before = text[position - 1] ?? '';
  return !/[a-z0-9]/i.test(before) || (/[a-z]/.test(before) && /[A-Z]/.test(text[position] ?? ''));
}
