import type { WriteSecretReply } from '../../shared/protocol/windows';
import { userExcludedRegions } from '../../shared/text/awsRegions';
import { platform } from '../platform';
import { pageStorage } from './pageStorage';

/** What the page remembers for itself; the backend gets its share through channels. */
export interface Settings {
  /** Of a local database; null when the user wants none. */
  port: number | null;
  /** Names for the regions of local endpoints. */
  regions: string[];
  /** Addresses of DynamoDB-compatible servers. */
  localEndpoints: string[];
  excludedRegions: string[];
  /** Signs requests to local endpoints in place of the built-in key. */
  overrideAccessKey?: string | undefined;
  includedProfiles?: string[] | undefined;
  potentialProfiles?: string[] | undefined;
  /** Of the included profiles that the backend confirmed last. */
  profilePreferencesRevision?: number | undefined;
  defaultProfile?: string | undefined;
  customConfigFile?: string | undefined;
  customCredentialsFile?: string | undefined;
  /** On unless false. */
  lazyRegionLoading?: boolean | undefined;
  groupTablesByPrefix?: boolean | undefined;
  /** On unless false. */
  autoUpdates?: boolean | undefined;
  /** A class for the body of the page. */
  font?: string | undefined;
  /** Absolute paths, joined by commas. */
  customCAsPaths?: string | undefined;
  allowUnauthorizedHttpsConnections?: boolean | undefined;
  proxy?: string | undefined;
  maxSockets?: number | undefined;
  disableCrashAnalytics?: boolean | undefined;
  /** In pixels. */
  sidebarWidth?: number | undefined;
  'ai-consent-modal-shown'?: boolean | undefined;
}

const DEFAULT_SETTINGS: Settings = {
  port: 8000,
  regions: ['us-east-1', 'localhost', 'local'],
  localEndpoints: [],
  excludedRegions: [],
};

/** The OpenAI key comes from protected storage and therefore later; a failure there is an error to show. */
export function getSetting(key: 'openaiApiKey'): Promise<string | undefined>;
export function getSetting<K extends keyof Settings>(key: K): Settings[K];
export function getSetting(key: keyof Settings | 'openaiApiKey') {
  return key === 'openaiApiKey' ? readApiKey() : readSettings()[key];
}

/** Without a value the setting goes back to its default. The reply for the OpenAI key tells whether it is protected. */
export function setSetting(key: 'openaiApiKey', value: string | undefined): Promise<WriteSecretReply>;
export function setSetting<K extends keyof Settings>(key: K, value: Settings[K] | undefined): void;
export function setSetting(key: keyof Settings | 'openaiApiKey', value: unknown) {
  if (key === 'openaiApiKey') return platform.secrets.write(key, value as string | undefined);
  return writeSettings({ ...readSettings(), [key]: value });
}

/** Takes over what another page may have changed. */
export function adoptSettings(settings: Partial<Settings>): void {
  writeSettings({ ...readSettings(), ...settings });
}

function readSettings(): Settings & { openaiApiKey?: unknown } {
  const settings: Settings = { ...DEFAULT_SETTINGS, ...pageStorage.settings.read() };
  return { ...settings, excludedRegions: userExcludedRegions(settings.excludedRegions) };
}

function writeSettings(settings: Settings): void {
  pageStorage.settings.write({ ...settings });
}

async function readApiKey(): Promise<string | undefined> {
  await protectPlainApiKey();
  const { value, error } = await platform.secrets.read('openaiApiKey');
  if (error) throw new Error(error);
  return value || undefined;
}

/** Earlier versions kept the key in plain text among the settings. */
async function protectPlainApiKey(): Promise<void> {
  const { openaiApiKey } = readSettings();
  if (typeof openaiApiKey !== 'string' || openaiApiKey === '') return;
  const { error } = await setSetting('openaiApiKey', openaiApiKey);
  if (error) throw new Error(error);
  const { openaiApiKey: _moved, ...settings } = readSettings();
  writeSettings(settings);
}
