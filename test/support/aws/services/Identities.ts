import { createHash, randomBytes } from 'node:crypto';
import { AwsError } from '../AwsError';
import type { AwsCall } from '../awsCall';

export interface IssuedKeys {
  accessKeyId: string;
  secretAccessKey: string;
  sessionToken: string;
  expiration: Date;
}

interface Identity {
  accountId: string;
  arn: string;
  userId: string;
  /** Only of temporary keys. */
  sessionToken?: string;
  expiration?: Date;
}

/** Who is behind an access key. Any key is accepted until it ends; one that was not issued here is a user's own. */
export class Identities {
  readonly #issued = new Map<string, Identity>();
  readonly #ended = new Set<string>();

  identityOf(accessKeyId: string): Identity {
    return this.#issued.get(accessKeyId) ?? ownerOf(accessKeyId);
  }

  issue(owner: { accountId: string; arn: string; seconds?: number }): IssuedKeys {
    const accessKeyId = `ASIA${randomBytes(8).toString('hex').toUpperCase()}`;
    const sessionToken = randomBytes(48).toString('base64');
    const expiration = new Date(Date.now() + (owner.seconds ?? 3600) * 1000);
    this.#issued.set(accessKeyId, { ...owner, userId: `AROATEST:${accessKeyId}`, sessionToken, expiration });
    return { accessKeyId, secretAccessKey: randomBytes(30).toString('base64'), sessionToken, expiration };
  }

  end(keyOrToken: string): void {
    this.#ended.add(keyOrToken);
  }

  hasEnded(keyOrToken: string): boolean {
    const { expiration } = this.identityOf(keyOrToken);
    return this.#ended.has(keyOrToken) || (expiration !== undefined && expiration.getTime() <= Date.now());
  }

  /** Refuses a signed call whose keys have ended or lack their session token. */
  check({ service, accessKeyId, headers }: AwsCall): void {
    if (accessKeyId === undefined) return;
    const isSts = service === 'sts';
    if (this.hasEnded(accessKeyId)) {
      const code = isSts || service === 's3' ? 'ExpiredToken' : 'ExpiredTokenException';
      throw new AwsError(code, 'The security token included in the request is expired', { status: isSts ? 403 : 400 });
    }
    const { sessionToken } = this.identityOf(accessKeyId);
    if (sessionToken !== undefined && headers['x-amz-security-token'] !== sessionToken) {
      throw unrecognizedKeys(service);
    }
  }
}

export function unrecognizedKeys(service: AwsCall['service']): AwsError {
  const message = 'The security token included in the request is invalid.';
  return service === 'sts'
    ? new AwsError('InvalidClientTokenId', message, { status: 403 })
    : new AwsError('UnrecognizedClientException', message);
}

/** Every key that was not issued here belongs to an account of its own, always the same one. */
function ownerOf(accessKeyId: string): Identity {
  const digest = createHash('sha256').update(accessKeyId).digest();
  const accountId = String(100_000_000_000 + (digest.readUIntBE(0, 6) % 900_000_000_000));
  return { accountId, arn: `arn:aws:iam::${accountId}:user/${accessKeyId}`, userId: `AIDA${accessKeyId}` };
}
