import { causeChainOf, isObject } from '../../errors/thrownValue';
import { isAuthRequiredError } from './AuthRequiredError';

const MAX_CAUSES = 5;

const EXPIRED_CODES: ReadonlySet<unknown> = new Set([
  'ExpiredToken',
  'ExpiredTokenException',
  'TokenRefreshRequired',
  'RequestExpired',
  'UnrecognizedClient',
  'UnrecognizedClientException',
  'InvalidClientTokenId',
  'AWS_CREDENTIALS_EXPIRED',
  'AWS_SSO_LOGIN_REQUIRED',
]);

const EXPIRED_TEXT =
  /(?:security|session) token (?:included in the request )?(?:is expired|has expired|is invalid)|credentials? (?:have|has|are|is) expired|ExpiredToken|TokenRefreshRequired/i;

/** Whether a call failed for credentials that new ones may replace. */
export function isExpiredCredentialsError(error: unknown): boolean {
  if (!isObject(error) || isAuthRequiredError(error)) return false;
  const causes = causeChainOf(error).slice(0, MAX_CAUSES);
  if (causes.some(({ name, code }) => EXPIRED_CODES.has(name) || EXPIRED_CODES.has(code))) return true;
  const text = causes.flatMap(({ name, code, message }) => [name, code, message]).filter(Boolean);
  return EXPIRED_TEXT.test(text.join(' '));
}
