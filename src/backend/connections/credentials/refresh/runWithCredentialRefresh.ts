import { AuthRequiredError } from './AuthRequiredError';
import { type CredentialHost, getCredentialHost } from './CredentialHost';
import { isExpiredCredentialsError } from './isExpiredCredentialsError';
import { refreshCredentialsOnce } from './refreshCredentialsOnce';

/** A profile, or something that works for one, such as a table. */
export interface ProfileUser {
  profile?: { name: string } | undefined;
  name?: string | undefined;
  /** What it signs with at the moment. */
  credentials?: { accessKeyId?: string | undefined } | undefined;
}

export interface CredentialRefreshOptions {
  /** Asked before the credentials are renewed and again before the operation is repeated. */
  shouldRetry?: () => boolean;
  /** Fails when the call must not be made with the new credentials. */
  beforeRepeat?: () => Promise<void>;
  /** The installed one by default. */
  host?: CredentialHost | undefined;
}

/**
 * Runs the operation, and once more when it failed for expired credentials that could be renewed without the user.
 * Fails with an `AuthRequiredError` when only the user can renew them, and else with the operation's own failure.
 */
export async function runWithCredentialRefresh<Result>(
  profile: string | ProfileUser,
  operation: () => Promise<Result>,
  options: CredentialRefreshOptions = {},
): Promise<Result> {
  const keyId = keyIdOf(profile);
  try {
    return await operation();
  } catch (failure) {
    await renewCredentialsAfter(failure, profile, keyId, options);
    await options.beforeRepeat?.();
    return operation();
  }
}

/**
 * The same object, except that its asynchronous operations run as with `runWithCredentialRefresh`. A client, which does
 * not know its profile, comes with it.
 */
export function withCredentialRefresh<Target extends object>(
  target: Target,
  profile: string | ProfileUser = target,
  options?: CredentialRefreshOptions,
): Target {
  return new Proxy(target, {
    get(_target, name) {
      const member: unknown = Reflect.get(target, name);
      if (typeof member !== 'function') return member;
      return (...parameters: unknown[]) => {
        const call = (): unknown => Reflect.apply(member, target, parameters);
        const keyId = keyIdOf(profile);
        const result = call();
        if (!(result instanceof Promise)) return result;
        return result.catch(async failure => {
          await renewCredentialsAfter(failure, profile, keyId, options);
          await options?.beforeRepeat?.();
          return call();
        });
      };
    },
  });
}

/** Comes back when the failed call may succeed now. Throws what the caller should fail with otherwise. */
async function renewCredentialsAfter(
  failure: unknown,
  profile: string | ProfileUser,
  refusedKeyId: string | undefined,
  { shouldRetry = () => true, host = getCredentialHost() }: CredentialRefreshOptions = {},
): Promise<void> {
  const profileName = typeof profile === 'string' ? profile : (profile.profile?.name ?? profile.name);
  if (!isExpiredCredentialsError(failure) || !shouldRetry() || !host || !profileName) throw failure;
  // Another call has renewed them while this one was on its way.
  if (refusedKeyId !== undefined && keyIdOf(profile) !== refusedKeyId) return;
  const outcome = await refreshCredentialsOnce(host, profileName);
  if (!shouldRetry()) throw failure;
  if (outcome.status === 'auth-required') throw new AuthRequiredError({ profileName, ...outcome });
  if (outcome.status !== 'refreshed') throw failure;
}

function keyIdOf(profile: string | ProfileUser): string | undefined {
  return typeof profile === 'string' ? undefined : profile.credentials?.accessKeyId;
}
