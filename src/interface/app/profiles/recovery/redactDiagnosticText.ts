const REPLACEMENTS: readonly [RegExp, string][] = [
  [/\p{Cc}/gu, ' '],
  // Up to the last "@", since a password may hold one.
  [/([a-z][a-z\d+.-]*:\/\/)[^/\s]+@/gi, '$1<redacted>@'],
  [/(access_?key_?id|secret_?access_?key|session_?token)["']?\s*[:=]\s*["']?[^\s,"'&#]+/gi, '$1=<redacted>'],
  [/\b(?:AKIA|ASIA)[A-Z\d]{16}\b/g, '<redacted-access-key>'],
];

/** The text without secrets and on one line, or the fallback when the value is no text. */
export function redactDiagnosticText(value: unknown, fallback: string, maxLength = 600): string {
  if (typeof value !== 'string') return fallback;
  return REPLACEMENTS.reduce((text, [secret, substitute]) => text.replace(secret, substitute), value).slice(
    0,
    maxLength,
  );
}
