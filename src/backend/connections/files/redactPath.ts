/** A path that is safe to show, also when a secret was pasted where the path belongs. */
export function redactPath(path: string): string {
  return REPLACEMENTS.reduce((shown, [secret, substitute]) => shown.replace(secret, substitute), path);
}

const REPLACEMENTS: readonly [RegExp, string][] = [
  [/\p{Cc}/gu, ''],
  // An absolute path has lost one of the two slashes of an address.
  [/([a-z][a-z\d+.-]*:\/\/?)[^/@\s]+@/gi, '$1<redacted>@'],
  [/((?:aws_secret_access_key|aws_access_key_id|aws_session_token)=)[^&#/\\]*/gi, '$1<redacted>'],
  [/\b(?:AKIA|ASIA)[A-Z\d]{16}\b/g, '<redacted-access-key>'],
];
