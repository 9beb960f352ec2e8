/*
 * Redacts a value through redactSecrets, with one fixed text for its callers.
 */
import { redactSecrets } from '../../shared/text/redaction';

export function redactForPage(value: unknown): string {
  return redactSecrets(value, 'Unreadable error value');
}
