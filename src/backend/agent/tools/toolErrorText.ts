/*
 * Builds the text that stands for a failure: code and message are read first, advice or a code
 * prefix is added, and redaction comes last so that it covers the whole.
 */
import { readMember } from '../../../shared/text/causes';
import { redactSecrets } from '../../../shared/text/redaction';

/** What an agent reads of a failure, free of secrets. */
export function toolErrorText(error: unknown): string {
  if (error === undefined || error === null) return 'Unknown error';
  return redactSecrets(typeof error === 'string' ? error : describe(error));
}

function describe(error: unknown): string {
  const code = readMember(error, 'code');
  const message = String(readMember(error, 'message') || error);
  if (readMember(error, 'name') === 'AuthRequiredError' || code === 'AUTH_REQUIRED') {
    return `${message} (Authenticate the profile in Sorvanta, then retry.)`;
  }
  // Code `X` with message `no` gives `X: no`; a message that already starts with `X` stays as it
  // is.
  return typeof code === 'string' && code !== '' && !message.startsWith(code) ? `${code}: ${message}` : message;
}
