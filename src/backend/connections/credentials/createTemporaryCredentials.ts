import type { Credentials } from '@aws-sdk/client-sts';
import { DEFAULT_REGION } from '../../../shared/text/awsRegions';
import { logger } from '../../logging/logger';
import { stsClient } from '../awsClients';
import { ExplainedError } from '../errors/ExplainedError';
import { errorMessageOf } from '../errors/thrownValue';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import { type AwsKeys, ManagedCredentials } from '../ManagedCredentials';
import type { AwsProfile } from '../types';
import { mfaSessionExpired } from './mfaSession';
import { isExpiredCredentialsError } from './refresh/isExpiredCredentialsError';

export interface TemporaryCredentialsOptions {
  /** Names the role, the MFA device and the region. */
  profile: Pick<AwsProfile, 'name' | 'defaultRegion' | 'roleArn' | 'roleSessionName' | 'mfaSerial'>;
  /** Signs the request for the temporary keys. */
  source: ManagedCredentials;
  /** Code of the profile's MFA device. */
  mfaCode?: string | undefined;
  /** Names the session in the logs of the account when the profile has no name for it. */
  sessionName?: string;
}

/** The profile's role, or an MFA session of the source's own user when the profile has no role. */
export function createTemporaryCredentials(options: TemporaryCredentialsOptions): ManagedCredentials {
  return new TemporaryCredentials(options);
}

/** Whether the credentials end for good when they expire, since only a new code gives the next ones. */
export function isMfaSessionCredentials(credentials: ManagedCredentials | undefined): boolean {
  return credentials instanceof TemporaryCredentials && credentials.isMfaSession;
}

class TemporaryCredentials extends ManagedCredentials {
  readonly isMfaSession: boolean;
  readonly #options: TemporaryCredentialsOptions;
  #stsEndpointMode: 'regional' | 'legacy' = 'regional';

  constructor(options: TemporaryCredentialsOptions) {
    super();
    this.#options = options;
    this.isMfaSession = Boolean(options.profile.mfaSerial && options.mfaCode);
  }

  protected async load(): Promise<AwsKeys> {
    const { source, profile } = this.#options;
    const { name } = profile;
    // AWS accepts a code only once.
    if (this.isMfaSession && this.accessKeyId) throw mfaSessionExpired(name);
    const keyId = (await source.get()).accessKeyId;
    try {
      return await this.#request();
    } catch (failure) {
      if (this.isMfaSession && hasRefusedCode(failure)) {
        throw new ExplainedError(errorMessageOf(failure), { cause: failure });
      }
      if (this.#stsEndpointMode === 'regional' && isRegionalStsOff(failure, name)) {
        logger.info('Regional STS endpoint is not activated; retrying through the global endpoint', name);
        this.#stsEndpointMode = 'legacy';
      } else if (!isExpiredCredentialsError(failure) || !(await source.renewAfterRefusal(keyId))) {
        throw failure;
      }
      return this.#request();
    }
  }

  async #request(): Promise<AwsKeys> {
    const { profile, source, mfaCode, sessionName = 'sorvanta_session' } = this.#options;
    const sts = stsClient({
      profile: profile.name,
      region: profile.defaultRegion || DEFAULT_REGION,
      credentials: source,
      stsEndpointMode: this.#stsEndpointMode,
      connectTimeoutMs: 2_000,
      timeoutMs: 10_000,
    });
    const device = this.isMfaSession ? { SerialNumber: profile.mfaSerial, TokenCode: mfaCode } : {};
    const { Credentials } = profile.roleArn
      ? await sts.assumeRole({
          RoleArn: profile.roleArn,
          RoleSessionName: profile.roleSessionName || sessionName,
          ...device,
        })
      : await sts.getSessionToken(device);
    return toKeys(Credentials);
  }
}

/** AWS then says in plain words what is wrong with the code or the device. */
function hasRefusedCode(failure: unknown): boolean {
  return errorMessageOf(failure).startsWith('MultiFactorAuthentication failed');
}

function isRegionalStsOff(failure: unknown, profile: string): boolean {
  return toProfileLoadError(failure, { profile, operation: 'refresh-credentials' }).code === 'AWS_STS_REGION_DISABLED';
}

function toKeys({ AccessKeyId, SecretAccessKey, SessionToken, Expiration }: Partial<Credentials> = {}): AwsKeys {
  if (!AccessKeyId || !SecretAccessKey) throw new Error('AWS STS returned no keys.');
  return {
    accessKeyId: AccessKeyId,
    secretAccessKey: SecretAccessKey,
    sessionToken: SessionToken,
    expiration: Expiration,
  };
}
