import { redactSecrets } from '../../shared/text/redaction';

export function redactForPage(value: unknown): string {
  return redactSecrets(value, 'Unreadable error value');
}

/** A member of anything; nothing when there is none or when reading it fails. */
export function readMember(value: unknown, name: string): unknown {
  if (typeof value !== 'object' || value === null) return undefined;
  try {
    return (value as Record<string, unknown>)[name];
  } catch {
    return undefined;
  }
}
