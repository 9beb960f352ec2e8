import type { AwsFileKind } from '../../../shared/protocol/connections';
import { logger } from '../../logging/logger';
import type { AwsFilePaths } from './awsFilePaths';
import type { IniSection } from './parseIni';
import { readAwsFile } from './readAwsFile';
import { profileNameOf, ssoSessionNameOf } from './sectionNames';

/** The values of one profile by their keys. */
export type ProfileSettings = ReadonlyMap<string, string>;

export interface AwsSettings {
  /** By name, those of the config file first. What both files say is taken from the credentials file. */
  profiles: ReadonlyMap<string, ProfileSettings>;
  ssoSessions: ReadonlyMap<string, ProfileSettings>;
  /** False when a file could not be read or only in part. */
  isComplete: boolean;
}

export function readProfileSettings(paths: AwsFilePaths): AwsSettings {
  const config = readAwsFile('config', paths.config);
  const credentials = readAwsFile('credentials', paths.credentials);
  const profileOf = (kind: AwsFileKind) => (section: string) => profileNameOf(section, kind);
  const profiles = new Map<string, Map<string, string>>();
  collect(profiles, config.sections, profileOf('config'));
  collect(profiles, credentials.sections, profileOf('credentials'));
  const ssoSessions = new Map<string, Map<string, string>>();
  collect(ssoSessions, config.sections, ssoSessionNameOf);
  const damaged = [config.record, credentials.record].filter(({ status }) => /^(malformed|unreadable)$/.test(status));
  for (const { kind, path, status } of damaged) logger.error(`Failed to parse the AWS ${kind} file`, path, status);
  return { profiles, ssoSessions, isComplete: damaged.length === 0 };
}

/** Adds the entries of the sections that have a name; later values win. */
function collect(
  settings: Map<string, Map<string, string>>,
  sections: readonly IniSection[],
  nameOf: (section: string) => string | undefined,
): void {
  for (const { name: section, entries } of sections) {
    const name = nameOf(section);
    if (name) settings.set(name, new Map([...(settings.get(name) ?? []), ...entries]));
  }
}
