import { type AwsKeys, ManagedCredentials } from '../ManagedCredentials';
import type { AwsFilePaths } from './awsFilePaths';
import { readAwsFile } from './readAwsFile';
import { type ProfileSettings, readProfileSettings } from './readProfileSettings';
import { profileNameOf } from './sectionNames';

const KEY_ID = 'aws_access_key_id';

export interface SharedFileCredentialsOptions {
  profile: string;
  paths: AwsFilePaths;
  /** As the files held them a moment ago. */
  keys: AwsKeys;
}

/** The keys that stand in the AWS files. Other tools may put new ones there, so a renewal reads the files again. */
export class SharedFileCredentials extends ManagedCredentials {
  readonly #options: SharedFileCredentialsOptions;

  constructor(options: SharedFileCredentialsOptions) {
    super(options.keys);
    this.#options = options;
  }

  override get keysFile(): string {
    const { profile, paths } = this.#options;
    const { sections } = readAwsFile('config', paths.config);
    const isInConfig = sections.some(
      ({ name, entries }) => profileNameOf(name, 'config') === profile && entries.some(([key]) => key === KEY_ID),
    );
    return (isInConfig ? paths.config : paths.credentials).displayPath;
  }

  protected async load(): Promise<AwsKeys> {
    const { profile, paths } = this.#options;
    const keys = keysOf(readProfileSettings(paths).profiles.get(profile));
    if (!keys) throw new Error(`could not load credentials for profile ${profile}`);
    return keys;
  }
}

/** Nothing unless both parts of the key are there. */
export function keysOf(settings: ProfileSettings = new Map()): AwsKeys | undefined {
  const accessKeyId = settings.get(KEY_ID);
  const secretAccessKey = settings.get('aws_secret_access_key');
  const sessionToken = settings.get('aws_session_token') || undefined;
  return accessKeyId && secretAccessKey ? { accessKeyId, secretAccessKey, sessionToken } : undefined;
}
