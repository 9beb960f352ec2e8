/** Tells records apart; not random enough for a secret. A part has at most 13 characters. */
export function randomId(count = 1): string {
  return Array.from({ length: count }, randomPart).join('');
}

function randomPart(): string {
  return Math.random().toString(36).slice(2, 15);
}
