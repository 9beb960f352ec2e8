/** Behind the same sign as before; undefined when the texts differ in more than blanks. */
export function offsetAfterFormat(before: string, offset: number, after: string): number | undefined {
  if (signsOf(before) !== signsOf(after)) return undefined;
  const rest = signsOf(before.slice(offset)).length;
  let index = after.length;
  // Whoever stands behind a sign stays there, and does not go before the next one.
  for (let passed = 0; index > 0 && (passed < rest || /\s/.test(after[index - 1]!)); index--) {
    if (/\S/.test(after[index - 1]!)) passed += 1;
  }
  return index;
}

function signsOf(text: string): string {
  return text.replaceAll(/\s/g, '');
}
