import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import type { AwsFileRecord } from '../../../shared/protocol/connections';
import { settingsStore } from '../settings/settingsStore';
import { redactPath } from './redactPath';

export interface AwsFilePath {
  actualPath: string;
  /** The same without secrets: what is logged and shown. */
  displayPath: string;
  source: AwsFileRecord['source'];
}

export interface AwsFilePaths {
  /** Where the AWS tools keep their files by default, to be shown. */
  awsDirectory: string;
  config: AwsFilePath;
  credentials: AwsFilePath;
}

/** Where the AWS files lie by the user's settings, by the environment or by default. */
export async function configuredAwsFilePaths(): Promise<AwsFilePaths> {
  return resolveAwsFilePaths({
    customConfigFile: await settingsStore.getItem('configFile'),
    customCredentialsFile: await settingsStore.getItem('sharedCredentialsFile'),
  });
}

/** Blank paths, and whatever is no text, count as not given. */
export function resolveAwsFilePaths(
  custom: { customConfigFile?: unknown; customCredentialsFile?: unknown } = {},
): AwsFilePaths {
  const { AWS_CONFIG_FILE, AWS_CONFIG_PATH, AWS_SHARED_CREDENTIALS_FILE } = process.env;
  return {
    awsDirectory: redactPath(join(homedir(), '.aws')),
    config: locate('config', custom.customConfigFile, AWS_CONFIG_FILE || AWS_CONFIG_PATH),
    credentials: locate('credentials', custom.customCredentialsFile, AWS_SHARED_CREDENTIALS_FILE),
  };
}

function locate(defaultName: string, custom: unknown, environment: string | undefined): AwsFilePath {
  const customPath = typeof custom === 'string' ? custom.trim() : '';
  const environmentPath = environment?.trim() ?? '';
  const path = customPath || environmentPath || join('~', '.aws', defaultName);
  const actualPath = resolve(path.replace(/^~(?=$|[/\\])/, () => homedir()));
  const source = customPath ? 'custom' : environmentPath ? 'environment' : 'default';
  return { actualPath, displayPath: redactPath(actualPath), source };
}
