/** What a text or a value is written for: a language together with its AWS library. */
export type TargetId = 'js' | 'ts-v3' | 'python' | 'go-v2' | 'go-v1' | 'rust' | 'csharp' | 'bash';

/** Ends a literal or a line, turns the text around, or is refused by a compiler. With "u", \p{Cs} is half a character. */
const UNSAFE = /["\\\p{Cc}\p{Cs}\u2028-\u202e\u2066-\u2069\ufeff\ufffe\uffff]/gu;
const SHORT_ESCAPES: Record<string, string> = { '"': '\\"', '\\': '\\\\', '\n': '\\n', '\r': '\\r', '\t': '\\t' };
const REPLACEMENT = '\ufffd';

/** The text between the double quotes of a string literal. */
export function escapeForTarget(target: TargetId, text = ''): string {
  if (target === 'bash') return escapeForShell(text);
  return text.replace(UNSAFE, character => SHORT_ESCAPES[character] ?? escapeCode(target, character));
}

export function quoteForTarget(target: TargetId, text = ''): string {
  return `"${escapeForTarget(target, text)}"`;
}

/** One word of a shell command, which takes nothing in it for a sign of its own. */
export function shellSingleQuote(text: string): string {
  return `'${text.replaceAll("'", `'\\''`)}'`;
}

function escapeForShell(text: string): string {
  // A shell that someone types in takes "!" for its history, unless it stands between single quotes.
  return text.replace(/["\\$`]/g, '\\$&').replaceAll('!', `"'!'"`);
}

function escapeCode(target: TargetId, character: string): string {
  if (target === 'rust') return `\\u{${codeOf(wholeCharacter(character))}}`;
  if (target === 'go-v1' || target === 'go-v2') return `\\u${codeOf(wholeCharacter(character))}`;
  return `\\u${codeOf(character)}`;
}

/** Go and Rust refuse half a character in a text, and no table can hold one. */
function wholeCharacter(character: string): string {
  return /\p{Cs}/u.test(character) ? REPLACEMENT : character;
}

function codeOf(character: string): string {
  return character.charCodeAt(0).toString(16).padStart(4, '0');
}
