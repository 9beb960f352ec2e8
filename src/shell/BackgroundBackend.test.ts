/*
 * Runs a page's session beside a background backend and hands the page's sign-in result to
 * `follow`. The background must then reload the profile itself and find the account's table.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type BackendSession, startBackendSession, tableNameOf } from '../../test/support/backendSession';
import { ssoClients } from '../backend/connections/sso/ssoClients';
import { ProfileStore } from '../backend/connections/store/ProfileStore';
import type { ProfileReloadOutcome } from '../backend/connections/store/reload/reloadProfile';
import { BackgroundBackend } from './BackgroundBackend';

const account = '444455556666';
const config = `
[profile user]
region = eu-west-1
sso_start_url = https://company.test/start
sso_region = eu-west-1
sso_account_id = ${account}
sso_role_name = admin
`;

let session: BackendSession | undefined;
let background: BackgroundBackend | undefined;
// Also runs after a failed test, when either one may not have been created yet.
afterEach(async () => {
  background?.dispose();
  await session?.dispose();
});

test('a sign-in from a page serves the exports that run when the page is gone', async () => {
  vi.spyOn(ssoClients, 'openExternal').mockResolvedValue();
  session = await startBackendSession({ config });
  await session.load();
  // Placed after the session's own load, so that the first recorded call is the background's.
  const load = vi.spyOn(ProfileStore.prototype, 'loadProfiles');
  const reload = vi.spyOn(ProfileStore.prototype, 'reloadProfile');
  const secrets = { isAvailable: async () => false, encrypt: async () => '', decrypt: async () => '' };
  background = new BackgroundBackend({ send: () => {}, secrets });
  // `follow` reloads only a profile whose earlier load left a status or an error, so that load
  // must end before the sign-in.
  await expect.poll(() => load.mock.settledResults[0]?.type).toBe('fulfilled');
  await session.send('SSO_REQUEST', { profileName: 'user' });
  const signedIn = await session.eventOn('PROFILE_RESULT', result => 'regions' in result);
  background.follow('PROFILE_RESULT', signedIn);
  // `follow` returns no promise to await, so the test polls for the call and then awaits its
  // result.
  await expect.poll(() => reload.mock.results.length, { timeout: 10_000 }).toBe(1);
  const { profile }: ProfileReloadOutcome = await reload.mock.results[0]!.value;
  expect(profile.regions.flatMap(({ tables }) => tables)).toContain(tableNameOf(account, 'eu-west-1'));
});
