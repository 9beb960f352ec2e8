import { type AwsKeys, ManagedCredentials } from '../ManagedCredentials';
import { fetchSsoRoleCredentials } from './fetchSsoRoleCredentials';
import type { SsoOptions } from './SsoOptions';

/** Keys of a role that the user reaches by single sign-on. They renew themselves as long as the session lasts. */
export class SsoCredentials extends ManagedCredentials {
  readonly #options: SsoOptions;

  constructor(options: SsoOptions) {
    super();
    this.#options = options;
  }

  /** Signs in anew, with the user's browser unless the session still lasts. */
  async authenticateInteractively(): Promise<void> {
    this.use(await fetchSsoRoleCredentials(this.#options, { allowInteractive: true, renew: true }));
  }

  protected load(): Promise<AwsKeys> {
    // Who asks for others when there are keys already may have been refused with these.
    const renew = this.accessKeyId !== undefined;
    return fetchSsoRoleCredentials(this.#options, { allowInteractive: false, renew });
  }
}
