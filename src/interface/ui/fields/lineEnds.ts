const LINE_END = /\r\n|\r|\n/g;

/** The text as a text area shows it: every line ends with a line feed there. */
export function withLineFeeds(text: string): string {
  return text.replace(LINE_END, '\n');
}

/** Makes the change that turned the shown text into the typed one in the text itself, whose other line ends stay. */
export function applyTyped(text: string, typed: string): string {
  const shown = withLineFeeds(text);
  const most = Math.min(shown.length, typed.length);
  let start = 0;
  while (start < most && shown[start] === typed[start]) start++;
  let rest = 0;
  while (rest < most - start && shown.at(-1 - rest) === typed.at(-1 - rest)) rest++;
  const ends = text.match(LINE_END) ?? [];
  const endsBefore = countLines(shown.slice(0, start));
  // New lines end like the one in which they begin.
  const newEnd = ends[endsBefore] ?? ends.at(-1) ?? '\n';
  const middle = typed.slice(start, typed.length - rest).replaceAll('\n', newEnd);
  const restEnds = ends.slice(ends.length - countLines(shown.slice(shown.length - rest)));
  return restore(shown.slice(0, start), ends) + middle + restore(shown.slice(shown.length - rest), restEnds);
}

function countLines(shown: string): number {
  return shown.split('\n').length - 1;
}

/** Gives the line ends back, in their order. */
function restore(shown: string, ends: readonly string[]): string {
  return shown.split('\n').reduce((text, line, index) => `${text}${ends[index - 1]}${line}`);
}
