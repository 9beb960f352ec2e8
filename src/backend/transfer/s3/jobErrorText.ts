import { readMember } from '../../../shared/text/causes';
import { shorten } from '../import/failureText';

const MAX_LENGTH = 600;

/** What to tell the user: the name that AWS gives the failure, then its own words. */
export function jobErrorText(failure: unknown, fallback: string): string {
  const code = readMember(failure, 'code');
  const message = readMember(failure, 'message');
  const words = typeof message === 'string' && message ? message : fallback;
  return shorten(typeof code === 'string' && code ? `${code}: ${words}` : words, MAX_LENGTH);
}
