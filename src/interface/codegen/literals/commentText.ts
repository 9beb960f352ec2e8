/**
 * A text from outside, fit for every comment: it stays on its line and does not end the comment. Backslashes stay, so a
 * Python docstring takes the text as a quoted literal only.
 */
export function commentText(text: string): string {
  return text
    .replace(/[\p{Cc}\u2028-\u202e\u2066-\u2069\ufeff]+/gu, ' ')
    .replaceAll('*/', '* /')
    .replace(/"{3,}/g, quotes => [...quotes].join(' '));
}
