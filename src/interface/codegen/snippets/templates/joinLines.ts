/** Lines of code; what is not wanted is left out. An empty text is an empty line. */
export type Lines = readonly (string | false | undefined | Lines)[];

export function joinLines(...lines: Lines): string {
  return presentLines(lines).join('\n');
}

/** The lines further in, the empty ones left empty. */
export function indentLines(by: string, ...lines: Lines): string[] {
  return presentLines(lines).map(line => line.replace(/^(?=.)/gm, by));
}

/** Each text as a comment that begins with the sign and fills its line. */
export function asComments(sign: string, texts: readonly string[]): string[] {
  return texts.map(text => `${sign} ${text}`);
}

function presentLines(lines: Lines): string[] {
  return lines.flatMap(line => {
    if (typeof line === 'string') return [line];
    return line ? presentLines(line) : [];
  });
}
