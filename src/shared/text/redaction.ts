const MAX_LENGTH = 4000;

/** A text that is safe to log and to show: no keys, tokens or passwords, and at most 4,000 characters. */
export function redactSecrets(value: unknown, unreadable = 'Unreadable thrown value'): string {
  const text = toText(value, unreadable);
  if (isAwsFile(text)) return '[AWS configuration omitted]';
  const safe = REPLACEMENTS.reduce((shown, [secret, substitute]) => shown.replace(secret, substitute), text);
  return safe.slice(0, MAX_LENGTH);
}

/** Whether what stands under this name of a record is likely to be a secret, or the output of a command. */
export function isSecretName(name: string): boolean {
  return SECRET_NAME.test(name);
}

const SECRET_NAME =
  /secret|authorization|passw(?:or)?d|credential|cookie|stdout|stderr|command|access.?key|se(?:ssion|curity).?token|re(?:quest|sponse).?body|private.?key/is;

function toText(value: unknown, unreadable: string): string {
  if (value === undefined || value === null) return '';
  try {
    return String(value);
  } catch {
    return unreadable;
  }
}

function isAwsFile(text: string): boolean {
  const header = /^\s*\[[^\]]+\]/.exec(text);
  return header !== null && /[\r\n][^\S\r\n]*[\w.-]+\s*=/.test(text.slice(header[0].length));
}

const SECRET_KEY = 'access_?key_?id|secret_?access_?key|(?:session|security)[_-]?token|password|authorization';
const SECRET_VALUE = String.raw`(")(?:\\.|[^"\\])*|(')(?:\\.|[^'\\])*|(?:(?:basic|bearer)\s+)?[^\s,;"'}]+`;

/** In this order, since a later one would hide only a part of what an earlier one hides as a whole. */
const REPLACEMENTS: readonly [RegExp, string][] = [
  [/-----BEGIN [^-]+-----.*?-----END [^-]+-----/gis, '[private key redacted]'],
  [/([?&](?:token|access_token|session_token|password|secret)=)[^&#\s]+/gi, '$1[redacted]'],
  [new RegExp(String.raw`((?:${SECRET_KEY})["']?\s*[=:]\s*)(?:${SECRET_VALUE})`, 'gis'), '$1$2$3[redacted]'],
  [/\bBearer\s+[\w.~+/=-]+/gi, 'Bearer [redacted]'],
  [/\bA[KS]IA[A-Z0-9]{12,}\b/g, '[access key redacted]'],
  [/\beyJ[\w-]*\.[\w-]+\.[\w-]+/g, '[token redacted]'],
  [/(https?:\/\/)[^\s/@:]+:[^\s/]+@/gi, '$1[credentials redacted]@'],
];
