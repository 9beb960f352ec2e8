import { type AwsKeys, ManagedCredentials } from '../../ManagedCredentials';
import type { AwsProfile } from '../../types';
import { runCredentialProcess } from './runCredentialProcess';

/** Runs the profile's credential process when keys are first needed, and again whenever they expire. */
export class CredentialProcessCredentials extends ManagedCredentials {
  readonly #profile: AwsProfile;

  constructor(profile: AwsProfile, keys?: AwsKeys) {
    super(keys);
    this.#profile = profile;
  }

  protected load(): Promise<AwsKeys> {
    return runCredentialProcess(this.#profile);
  }
}
