import { readMember } from '../../../shared/text/causes';

const MAX_LENGTH = 600;

/** What to tell the user: the name that AWS gives the failure, then its own words. */
export function jobErrorText(failure: unknown, fallback: string): string {
  const code = readMember(failure, 'code');
  const message = readMember(failure, 'message');
  const words = typeof message === 'string' && message ? message : fallback;
  const text = typeof code === 'string' && code ? `${code}: ${words}` : words;
  return text.length > MAX_LENGTH ? `${text.slice(0, MAX_LENGTH - 3)}...` : text;
}
