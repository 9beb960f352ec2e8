import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import { profilePreferencesStore } from '../preferences/ProfilePreferencesStore';
import { tableListCache } from '../regions/TableListCache';
import { dataDirectory } from './dataDirectory';
import { handleResetSettings } from './handleResetSettings';
import { openKeyValueStore } from './openKeyValueStore';
import { readConnectionSettings } from './readConnectionSettings';
import {
  handleMaxSockets,
  handleRejectUnauthorizedHttpsConnections,
  handleSetCustomConfigAndCredentialsPaths,
} from './settingsHandlers';
import { settingsStore } from './settingsStore';

const send = () => {};
const event: MessageEvent = { sender: { send } };
let directory: string;

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'sorvanta-settings-'));
  vi.stubEnv('SORVANTA_DATA_DIR', directory);
});

test('an empty SORVANTA_DATA_DIR means the home directory', () => {
  vi.stubEnv('SORVANTA_DATA_DIR', '');
  expect(dataDirectory()).toBe(join(homedir(), '.sorvanta'));
});

test('values outlive the store, and only the user can read them', async () => {
  const place = join(directory, 'a', 'b');
  expect(await openKeyValueStore(place).getItem('proxy')).toBeUndefined();
  await openKeyValueStore(place).setItem('proxy', 'http://me:secret@proxy:80');
  expect(await openKeyValueStore(place).getItem('proxy')).toBe('http://me:secret@proxy:80');
  const [fileName = ''] = await readdir(place);
  expect((await stat(join(place, fileName))).mode & 0o777).toBe(0o600);
  expect((await stat(place)).mode & 0o777).toBe(0o700);
});

test('calls take effect in their order, also when nobody waits for them', async () => {
  const store = openKeyValueStore(directory);
  const calls = [store.setItem('a', 1), store.setItem('a', 2), store.removeItem('a'), store.setItem('a', 3)];
  expect(await store.getItem('a')).toBe(3);
  await Promise.all(calls);
});

test('a store that could not open opens once the cause is gone', async () => {
  const place = join(directory, 'taken');
  await writeFile(place, '');
  const store = openKeyValueStore(place);
  await expect(store.ready()).rejects.toThrow();
  await expect(store.setItem('a', 1)).rejects.toThrow();
  await rm(place);
  await store.setItem('a', 1);
  expect(await store.getItem('a')).toBe(1);
});

test('a damaged value fails without showing what it holds', async () => {
  const store = openKeyValueStore(directory);
  await store.setItem('proxy', 'x');
  const [fileName = ''] = await readdir(directory);
  await writeFile(join(directory, fileName), 'secret');
  await expect(store.getItem('proxy')).rejects.toThrow('The stored value of "proxy" is damaged.');
});

test('a reset forgets all settings and the choice of profiles, and leaves the other files', async () => {
  vi.stubEnv('HOME', directory);
  const profiles = ['dev', 'prod'].map(name => ({ name }));
  await profilePreferencesStore.reconcileDiscoveredProfiles(profiles);
  await profilePreferencesStore.updateIncludedProfiles({ includedProfiles: ['dev'] });
  await writeFile(join(directory, 'auto-updates.json'), '{"enabled":false}');
  await settingsStore.setItem('excludedRegions', ['eu-south-1']);
  await tableListCache.set('dev', 'eu-west-1', ['orders']);
  expect(await handleResetSettings(event, undefined)).toEqual({});
  expect(await settingsStore.getItem('excludedRegions')).toBeUndefined();
  expect(await tableListCache.get('dev', 'eu-west-1')).toBeUndefined();
  const { includedProfiles } = await profilePreferencesStore.reconcileDiscoveredProfiles(profiles);
  expect(includedProfiles).toEqual(['dev', 'prod']);
  expect(await readFile(join(directory, 'auto-updates.json'), 'utf8')).toContain('false');
});

test('changed settings are stored as their readers expect them', async () => {
  await settingsStore.setItem('sharedCredentialsFile', '/a/credentials');
  await settingsStore.setItem('configFile', '/a/config');
  await handleSetCustomConfigAndCredentialsPaths(send)(event, { configFile: '  ' });
  expect(await settingsStore.getItem('configFile')).toBeUndefined();
  expect(await settingsStore.getItem('sharedCredentialsFile')).toBe('/a/credentials');

  await handleMaxSockets(send)(event, '');
  expect(await settingsStore.getItem('maxSockets')).toBe('');
  for (const [payload, allowed] of [
    ['1', true],
    ['yes', false],
    [true, true],
  ] as const) {
    await handleRejectUnauthorizedHttpsConnections(send)(event, payload as boolean);
    expect(await settingsStore.getItem('allowUnauthorizedHttpsConnections')).toBe(allowed);
  }
});

test('every page is told the settings that another one has changed', async () => {
  await handleMaxSockets(send)(event, '7');
  await handleRejectUnauthorizedHttpsConnections(send)(event, true);
  await settingsStore.setItem('excludedRegions', ['eu-west-3']);
  const settings = { maxSockets: 7, allowUnauthorizedHttpsConnections: true, excludedRegions: ['eu-west-3'] };
  expect(await readConnectionSettings()).toMatchObject(settings);
});
