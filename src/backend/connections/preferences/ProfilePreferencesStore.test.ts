/*
 * Checks how the user's choice of profiles survives searches, concurrent changes, older data and
 * damaged files. Every test gets a home directory of its own, in which `preferences` works on a
 * store under .sorvanta. Revisions serve as the measure of writes: a number that stays the same
 * shows that a call changed nothing. The last group goes through the message handler, whose shared
 * store has to end up in the same directory.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createHome, type Home } from '../../../../test/support/home';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { type KeyValueStore, openKeyValueStore } from '../settings/openKeyValueStore';
import { handleIncludedProfiles } from './handleIncludedProfiles';
import { ProfilePreferencesStore } from './ProfilePreferencesStore';

let home: Home;
let storage: KeyValueStore;
let preferences: ProfilePreferencesStore;

beforeEach(async () => {
  home = await createHome();
  // On POSIX systems homedir() follows HOME, which leads the handler's shared store to the
  // directory that `storage` uses.
  vi.stubEnv('HOME', home.directory);
  storage = openKeyValueStore(home.path('.sorvanta'));
  preferences = new ProfilePreferencesStore(storage);
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return async () => {
    vi.unstubAllEnvs();
    await home.dispose();
  };
});

/** Profiles of these names; one that ends in "!" is excluded by the AWS files. */
function profiles(names: string) {
  // "a b!" gives a with shouldSkip false and b with shouldSkip true.
  return names.split(' ').map(name => ({ name: name.replace('!', ''), shouldSkip: name.endsWith('!') }));
}

describe('what a search finds', () => {
  test('is included at the first start and whenever it is new, but never again after the user removed it', async () => {
    expect(await preferences.reconcileDiscoveredProfiles(profiles('a b!'))).toEqual({
      version: 1,
      revision: 1,
      includedProfiles: ['a'],
      knownProfiles: ['aws-profile:a', 'aws-profile:b'],
      discoveryInitialized: true,
      changed: true,
      isFirstRun: true,
      isMigration: false,
      newlyIncludedProfiles: ['a'],
    });
    // b is no longer excluded here, yet it stays out: the first search already recorded it as
    // known. Only c is new.
    const next = await preferences.reconcileDiscoveredProfiles(profiles('a b c'));
    expect(next).toMatchObject({ revision: 2, includedProfiles: ['a', 'c'], newlyIncludedProfiles: ['c'] });
    // Without a previous list the new one replaces the whole choice, which removes a and takes the
    // revision to 3.
    await preferences.updateIncludedProfiles({ includedProfiles: ['c'] });
    const last = await preferences.reconcileDiscoveredProfiles(profiles('a b c'));
    expect(last).toMatchObject({ revision: 3, includedProfiles: ['c'], changed: false, newlyIncludedProfiles: [] });
  });

  test.each([
    ['an earlier version stored', '["x","y","x"]', undefined],
    ['the page remembers', undefined, ['x', 'y']],
  ])('does not change the choice that %s', async (_case, legacy, legacyIncludedProfilesHint) => {
    if (legacy) await storage.setItem('includedProfiles', legacy);
    // z is found but not included, because a choice taken over from elsewhere counts as
    // deliberate. The doubled x of the stored text is dropped on reading.
    const found = await preferences.reconcileDiscoveredProfiles(profiles('x y z'), { legacyIncludedProfilesHint });
    expect(found).toMatchObject({ revision: 1, includedProfiles: ['x', 'y'], isMigration: true, isFirstRun: false });
  });

  test.each([
    ['there was nothing to choose from', async () => preferences.updateIncludedProfiles({ includedProfiles: ['a'] })],
    ['the list was empty', async () => storage.setItem('includedProfiles', '[]')],
    ['the page has an empty list', async () => {}],
  ])('is included although %s before', async (_case, prepare) => {
    await prepare();
    // An incomplete search holds back only a choice that is being taken over. Empty lists are no
    // such choice, so a and b are included at once.
    const options = { discoverySucceeded: false, legacyIncludedProfilesHint: [] };
    expect((await preferences.reconcileDiscoveredProfiles(profiles('a b'), options)).includedProfiles).toEqual([
      'a',
      'b',
    ]);
    // The rest of the files could be read later.
    expect((await preferences.reconcileDiscoveredProfiles(profiles('a b c'))).includedProfiles).toEqual([
      'a',
      'b',
      'c',
    ]);
  });

  // The hint alone makes this a migration. The first case stops because no profile was found, the
  // second because the search was incomplete.
  test.each([
    ['nothing', [], {}],
    ['only a part', profiles('a'), { discoverySucceeded: false }],
  ])('does not change an earlier choice when it is %s', async (_case, found, options) => {
    const hint = { legacyIncludedProfilesHint: ['old'] };
    expect(await preferences.reconcileDiscoveredProfiles(found, { ...options, ...hint })).toMatchObject({
      revision: 0,
      includedProfiles: ['old'],
      changed: false,
    });
    // Called without the hint, this would not be a first run if one of the calls above had written
    // the old choice.
    expect((await preferences.reconcileDiscoveredProfiles(profiles('a b'))).isFirstRun).toBe(true);
  });
});

test('a change of the user keeps what another writer added meanwhile', async () => {
  await preferences.updateIncludedProfiles({ includedProfiles: ['a', 'b', 'd'] });
  // Compared with the previous list, a was removed and c added. Applied to the stored a, b, d this
  // gives b, d, c, so the other writer's d survives.
  const change = { previousIncludedProfiles: ['a', 'b'], includedProfiles: ['b', 'c'] };
  expect(await preferences.updateIncludedProfiles(change)).toMatchObject({
    revision: 2,
    includedProfiles: ['b', 'd', 'c'],
  });
  // Repeating the change removes nothing and adds nothing, so the revision stays at 2.
  expect(await preferences.updateIncludedProfiles(change)).toMatchObject({ revision: 2 });
});

test('changes at the same time are all kept', async () => {
  const names = Array.from({ length: 20 }, (_, index) => `p${index}`);
  // Every call adds one name to whatever is stored by then. If their reads and writes overlapped,
  // a later write would drop names of an earlier one.
  await Promise.all(
    names.map(name => preferences.updateIncludedProfiles({ includedProfiles: [name], previousIncludedProfiles: [] })),
  );
  // The full list equals the stored one, order included, so this call writes nothing and the
  // revision still shows the 20 changes before it.
  expect(await preferences.updateIncludedProfiles({ includedProfiles: names })).toMatchObject({ revision: 20 });
});

test('a damaged record does not stop the program, and the page still knows the choice', async () => {
  await preferences.updateIncludedProfiles({ includedProfiles: ['a'] });
  const [fileName = ''] = await readdir(home.path('.sorvanta'));
  // A lone brace is no valid JSON, so the record yields no preferences and the hint takes its
  // place.
  await writeFile(home.path('.sorvanta', fileName), '{');
  const hint = { legacyIncludedProfilesHint: ['a'] };
  expect(await preferences.reconcileDiscoveredProfiles(profiles('a b'), hint)).toMatchObject({
    includedProfiles: ['a'],
    isMigration: true,
  });
  // The new record replaces the damaged one in the same file, and b is now known although it was
  // not included.
  expect(await readFile(home.path('.sorvanta', fileName), 'utf8')).toContain('aws-profile:b');
});

describe('the page', () => {
  async function ask(payload: unknown): Promise<unknown[]> {
    const sent: unknown[] = [];
    const send: SendFunction = (channel, ...payload) => void sent.push([channel, ...payload]);
    // The cast lets malformed payloads past the type check, as the handler must cope with them at
    // run time.
    await handleIncludedProfiles(send)({ sender: { send } }, payload as { includedProfiles: string[] });
    return sent;
  }
  const message = 'Failed to save included AWS profiles.';

  test('hears what the choice now is', async () => {
    // The choice has to stay in the home directory even when the program's data directory is
    // elsewhere. The unchanged revision 1 below shows that `preferences` finds it there.
    vi.stubEnv('SORVANTA_DATA_DIR', home.path('elsewhere'));
    expect(await ask(['a', 'a', 7])).toEqual([['INCLUDED_PROFILES_UPDATED', { includedProfiles: ['a'], revision: 1 }]]);
    expect(await preferences.updateIncludedProfiles({ includedProfiles: ['a'] })).toMatchObject({ revision: 1 });
    // None of these holds an array of names, so they are refused before the store is asked and the
    // answer carries no current choice.
    for (const payload of [7, undefined, { includedProfiles: 'a' }]) {
      expect(await ask(payload)).toEqual([['INCLUDED_PROFILES_SAVE_FAILED', { message }]]);
    }
  });

  test('hears when nothing can be stored', async () => {
    // With a file in the directory's place, reading the current choice fails as well, which leaves
    // the message alone in the answer.
    await writeFile(home.path('.sorvanta'), 'a file where the directory belongs');
    expect(await ask(['a'])).toEqual([['INCLUDED_PROFILES_SAVE_FAILED', { message }]]);
  });
});
