type StoredSettings = Readonly<Record<string, unknown>>;

/** They name files, servers and risks of one machine, and the profiles that were found there. */
const MACHINE_SETTINGS: ReadonlySet<string> = new Set([
  'customConfigFile',
  'customCredentialsFile',
  'customCAsPaths',
  'allowUnauthorizedHttpsConnections',
  'proxy',
  'maxSockets',
  'includedProfiles',
  'potentialProfiles',
  'profilePreferencesRevision',
]);

/** Settings under such a name neither leave the machine in a file nor come from one. */
export function isSecretSettingKey(name: string): boolean {
  return /(?:key|secret|token)$/i.test(name);
}

/** What may stand in a workspace file: no secrets, and addresses without their user and password. */
export function exportedSettings(settings: StoredSettings): StoredSettings {
  return withoutMembers(
    { ...settings, ...withoutUsers(settings, 'proxy'), ...withoutUsers(settings, 'localEndpoints') },
    isSecretSettingKey,
  );
}

/** What is taken over from a workspace file. */
export function importedSettings(settings: StoredSettings): StoredSettings {
  return withoutMembers(settings, isLocal);
}

/** What no workspace file changes. */
export function localSettings(settings: StoredSettings): StoredSettings {
  return withoutMembers(settings, name => !isLocal(name));
}

function isLocal(name: string): boolean {
  return isSecretSettingKey(name) || MACHINE_SETTINGS.has(name);
}

function withoutMembers(settings: StoredSettings, isLeftOut: (name: string) => boolean): StoredSettings {
  return Object.fromEntries(Object.entries(settings).filter(([name]) => !isLeftOut(name)));
}

function withoutUsers(settings: StoredSettings, name: string): StoredSettings {
  const value = settings[name];
  if (Array.isArray(value)) return { [name]: value.map(withoutUser) };
  return value === undefined ? {} : { [name]: withoutUser(value) };
}

/** The scheme may be missing, and a password may hold any character. */
function withoutUser(address: unknown): unknown {
  return typeof address === 'string' ? address.replace(/^(\s*(?:[a-z][a-z\d+.-]*:\/\/)?).*@/is, '$1') : address;
}
