/*
 * Covers three ways to obtain credentials: STS calls, role credentials for an SSO token, and the
 * OIDC device flow that hands out such tokens. `Identities` is the shared state: STS and SSO issue
 * keys through it, and SSO and OIDC ask it whether a token, client or grant has ended. The OIDC
 * handlers make up their ids and tokens at random and do not record them.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { AwsError } from '../AwsError';
import type { AwsCall, Members, ServiceOperation } from '../awsCall';
import type { Identities, IssuedKeys } from './Identities';

const VALID_MFA_CODE = '123456';

export function stsOperations(identities: Identities): Record<string, ServiceOperation> {
  return {
    GetCallerIdentity: call => {
      const { accountId, arn, userId } = identities.identityOf(callerKey(call));
      return { UserId: userId, Account: accountId, Arn: arn };
    },
    AssumeRole: call => {
      const { RoleArn: roleArn, RoleSessionName: sessionName, DurationSeconds: seconds } = call.input;
      // Checked before the ARN, so a wrong code is reported even when the role is invalid too.
      checkMfaCode(call);
      // Takes the account and the last segment of the role name, dropping a path:
      // `role/team/Admin` gives `Admin`. Partitions such as `aws-cn` match as well. Without a
      // match the empty array leaves `accountId` undefined, which the next line turns into an
      // error.
      const [, accountId, roleName] = /^arn:aws[^:]*:iam::(\d{12}):role\/(?:.*\/)?([^/]+)$/.exec(String(roleArn)) ?? [];
      if (!accountId) throw new AwsError('ValidationError', `${roleArn} is invalid`);
      const arn = `arn:aws:sts::${accountId}:assumed-role/${roleName}/${sessionName}`;
      const keys = identities.issue({ accountId, arn, seconds: Number(seconds ?? 3600) });
      return { Credentials: credentialsXml(keys), AssumedRoleUser: { Arn: arn, AssumedRoleId: `AROA:${sessionName}` } };
    },
    GetSessionToken: call => {
      const owner = identities.identityOf(callerKey(call));
      // Only long-term keys, which have no session token, may ask for a session.
      if (owner.sessionToken) {
        throw new AwsError('AccessDenied', 'Cannot call GetSessionToken with session credentials', { status: 403 });
      }
      checkMfaCode(call);
      const seconds = Number(call.input.DurationSeconds ?? 43_200);
      // The new keys keep the account, ARN and user of their owner, so the caller's identity stays
      // the same. Without a requested duration they last 43,200 seconds, or 12 hours.
      return { Credentials: credentialsXml(identities.issue({ ...owner, seconds })) };
    },
  };
}

export function ssoOperations(identities: Identities): Record<string, ServiceOperation> {
  return {
    GetRoleCredentials: ({ input, headers }) => {
      const token = String(headers['x-amz-sso_bearer_token'] ?? '');
      // A missing header became an empty string above and is refused like an ended token.
      if (!token || identities.hasEnded(token)) {
        throw new AwsError('UnauthorizedException', 'Session token not found or invalid', { status: 401 });
      }
      const accountId = String(input.account_id);
      const arn = `arn:aws:sts::${accountId}:assumed-role/${input.role_name}/test`;
      const { expiration, ...keys } = identities.issue({ accountId, arn });
      // Here the expiration is a number of milliseconds, unlike the ISO text that STS answers
      // carry.
      return { roleCredentials: { ...keys, expiration: expiration.getTime() } };
    },
  };
}

/** Approves every sign-in at once. Tokens and client registrations end with `expire`. */
export function ssoOidcOperations(identities: Identities): Record<string, ServiceOperation> {
  // Refuses a client only once `identities` reports its id as ended.
  function checkClient({ input }: AwsCall): void {
    if (identities.hasEnded(String(input.clientId))) {
      throw new AwsError('InvalidClientException', 'Client authentication failed', { status: 401 });
    }
  }
  return {
    RegisterClient: () => {
      // Both times of a registration are in whole seconds; the secret ends 90 days, or 7,776,000
      // seconds, after the issue.
      const now = Math.floor(Date.now() / 1000);
      const client = { clientId: randomUUID(), clientSecret: randomUUID() };
      return { ...client, clientIdIssuedAt: now, clientSecretExpiresAt: now + 90 * 86_400 };
    },
    StartDeviceAuthorization: call => {
      checkClient(call);
      const page = 'https://device.sso.test/';
      return {
        deviceCode: randomUUID(),
        userCode: 'ABCD-EFGH',
        verificationUri: page,
        verificationUriComplete: `${page}?user_code=ABCD-EFGH`,
        expiresIn: 600,
        interval: 1,
      };
    },
    CreateToken: call => {
      checkClient(call);
      // One check serves both grants; a refresh token takes precedence over a device code.
      const grant = String(call.input.refreshToken ?? call.input.deviceCode);
      if (identities.hasEnded(grant)) throw new AwsError('InvalidGrantException', 'Invalid grant provided');
      const newToken = (): string => randomBytes(24).toString('base64url');
      return { accessToken: newToken(), refreshToken: newToken(), tokenType: 'Bearer', expiresIn: 28_800 };
    },
  };
}

function checkMfaCode({ input }: AwsCall): void {
  // A code is required only when the request names a device by `SerialNumber`; without one,
  // `TokenCode` is not looked at.
  if (input.SerialNumber === undefined || input.TokenCode === VALID_MFA_CODE) return;
  const message = 'MultiFactorAuthentication failed with invalid MFA one time pass code.';
  throw new AwsError('AccessDenied', message, { status: 403 });
}

function callerKey({ accessKeyId }: AwsCall): string {
  if (accessKeyId) return accessKeyId;
  throw new AwsError('MissingAuthenticationToken', 'Request is missing Authentication Token', { status: 403 });
}

function credentialsXml(keys: IssuedKeys): Members {
  return {
    AccessKeyId: keys.accessKeyId,
    SecretAccessKey: keys.secretAccessKey,
    SessionToken: keys.sessionToken,
    Expiration: keys.expiration.toISOString(),
  };
}
