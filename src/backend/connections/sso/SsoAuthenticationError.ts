/*
 * Turns whatever goes wrong during single sign-on into one kind of error, with a stable code, a
 * message that tells the user what to do, and the profile concerned. A failure is first reduced to
 * its string code, and that code picks the sentence and the advice. Other modules also use the
 * code alone to decide whether to retry, go on polling or start a sign-in, so a code matters
 * beyond its message.
 */
import { readMember } from '../../../shared/text/causes';
import { ExplainedError } from '../errors/ExplainedError';

/** Why a profile has no single sign-on credentials. */
export class SsoAuthenticationError extends ExplainedError {
  override readonly name = 'SsoAuthenticationError';
  readonly code: string;
  readonly profileName: string;

  constructor(
    { code, message, profileName }: { code: string; message: string; profileName: string },
    options?: ErrorOptions,
  ) {
    super(message, options);
    this.code = code;
    this.profileName = profileName;
  }
}

/** The same error, or one that explains any other. */
export function toSsoAuthenticationError(cause: unknown, profileName: string): SsoAuthenticationError {
  // An error that already explains itself passes unchanged, so its own code and message survive,
  // even a code that the switch below does not list, such as InvalidSsoConfiguration.
  if (cause instanceof SsoAuthenticationError) return cause;
  // The cause keeps the first failure, which matters most for unlisted codes, since the new error
  // no longer carries them.
  return new SsoAuthenticationError({ ...explain(codeOf(cause), profileName), profileName }, { cause });
}

/** The name that AWS or the program gives a failure; empty when it has none. */
export function codeOf(error: unknown): string {
  const code = readMember(error, 'code');
  // A code that is not a string, such as a number, counts as none.
  return typeof code === 'string' ? code : '';
}

function explain(code: string, name: string): { code: string; message: string } {
  const profile = `profile "${name}"`;
  const signInAgain = `Try Authenticate again for ${profile}; if the problem persists, run "aws sso login --profile ${name}".`;
  const checkNetwork = 'Check the network and configured SSO region, then retry.';
  // Advice defaults to signing in again; cases where that would not help pass their own.
  const because = (reason: string, advice = signInAgain) => ({ code, message: `${reason} ${advice}` });
  switch (code) {
    case 'AccessDeniedException':
      return because(`AWS SSO sign-in for ${profile} was cancelled or access was denied.`);
    case 'UserCancelled':
      return because(`AWS SSO sign-in for ${profile} was cancelled.`);
    case 'BrowserUnavailable':
      return because(
        `Sorvanta could not open a browser for the AWS SSO sign-in of ${profile}.`,
        `Run "aws sso login --profile ${name}" in a terminal, then retry.`,
      );
    case 'DeviceAuthorizationTimeout':
      return because(`AWS SSO sign-in for ${profile} timed out before browser approval.`);
    case 'ExpiredTokenException':
      return because(`AWS SSO device authorization for ${profile} expired.`);
    case 'InvalidClientException':
      return because(`The cached AWS SSO client registration for ${profile} expired or is invalid.`);
    case 'InvalidGrantException':
      return because(`The cached AWS SSO refresh token for ${profile} is no longer valid.`);
    case 'UnauthorizedException':
      return because(`The AWS SSO session for ${profile} could not obtain its configured account and role.`);
    case 'NetworkingError':
      return because(`Sorvanta could not reach AWS SSO for ${profile}.`, checkNetwork);
    case 'TimeoutError':
    case 'RequestTimeout':
      return because(`The AWS SSO request for ${profile} timed out.`, checkNetwork);
    case 'SsoAuthenticationFailed':
      return because(`AWS SSO authentication failed for ${profile} (${code}).`);
    default:
      // An unlisted or empty code is replaced, not passed on: "Foo" gives an error whose code is
      // SsoAuthenticationFailed. That case must stay in the switch, or this call would recurse
      // without end.
      return explain('SsoAuthenticationFailed', name);
  }
}
