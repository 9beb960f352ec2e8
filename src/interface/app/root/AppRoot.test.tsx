/*
 * Tests the main window from outside, with its screens replaced by fakes. A test opens the window,
 * plays the backend with window.tell, presses what a user would press, and then checks the
 * messages sent or the text on the page. Many notices appear some frames after their event, so a
 * test waits before it counts them or claims that one is absent. Storage and notices are cleared
 * before each test, and a test that reads managers.built sets it to zero first.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { managers } from '../../../../test/support/fakeScreens';
import { type OpenWindow, openMainWindow, press, profileWith } from '../../../../test/support/mainWindow';
import type { ProfileLoadErrorRecord, ProfileSummary } from '../../../shared/protocol/connections';
import type { FetchDataRequest, RequestFailure } from '../../../shared/protocol/tables';
import { dismissToast } from '../../ui';
import { keepPage } from '../../utils/keepPage';

// Vitest moves this call above the imports, so the window gets the fakes although the call stands
// below them. They come from the same module as managers, which is how a test can read the count.
vi.mock('../screens', () => import('../../../../test/support/fakeScreens'));

beforeEach(async () => {
  localStorage.clear();
  // The last window may have left something for its next frame.
  await wait(40);
  // Comes after the wait, so that a notice put up in those last frames goes too.
  dismissToast();
});

const choose = (profile: string) =>
  fireEvent.change(screen.getByLabelText('Active profile'), { target: { value: profile } });
/**
 * The kind marks the session as ended, not the wording: a failure of kind "other" that speaks of
 * expired credentials is treated differently below.
 */
const expired: RequestFailure = { kind: 'signed-out', name: 'ExpiredTokenException', message: 'Expired' };

/**
 * A base record; tests spread it and replace the category, code, message or hint they need.
 */
const codeNeeded: ProfileLoadErrorRecord = {
  kind: 'SorvantaProfileLoadError',
  version: 1,
  category: 'credentials',
  code: 'AWS_MFA_REQUIRED',
  retryable: false,
  message: 'A code is needed.',
  profile: 'dev',
  operation: 'refresh-credentials',
  timestamp: '',
  cause: { name: 'Error', message: '' },
};

/** Opens the table in the selected tab, where reading it fails. */
function failToRead(window: OpenWindow, table: string, error: RequestFailure): FetchDataRequest {
  press(table);
  // Earlier tabs may have sent requests as well, so the last one belongs to the table just
  // pressed.
  const request = window.sentOn('FETCH_DATA_REQUEST').at(-1)!;
  // The answer repeats the fields of its request and gives the table path once more as path.
  window.tell('FETCH_DATA_ERROR', { ...request, path: request.tablePath, error });
  return request;
}

test('writes on their way keep their manager while all profiles load again', () => {
  // The count runs on across tests, so it starts from zero here. A final 1 means that the manager
  // was not built again while the loading screen was shown.
  managers.built = 0;
  const window = openMainWindow();
  window.tell('UI/RELOAD_PROFILES');
  expect(screen.getByText('Loading profiles')).toBeTruthy();
  // One loaded profile does not end the loading of all; the next message, with the whole list,
  // does.
  window.tell('PROFILE_RESULT', profileWith('dev'));
  expect(screen.getByText('Loading profiles')).toBeTruthy();
  window.tell('PROFILES_RESULT', [profileWith('dev')]);
  expect(screen.getByText('Recently opened')).toBeTruthy();
  expect(managers.built).toBe(1);
});

test('after a drawing error tabs and changes are as they were', () => {
  // React logs errors that a boundary catches, which would fill the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  managers.built = 0;
  const window = openMainWindow();
  press('orders');
  press('Change an item');
  const region = profileWith('dev').regions[0]!;
  // Without a list of tables the drawing throws, and the crash boundary takes the place of the
  // workspace.
  window.tell('REGION_RESULT', { profileName: 'dev', region: { ...region, tables: null as never } });
  expect(screen.getByRole('heading').textContent).toBe('Something went wrong');
  // Answers still arrive.
  window.tell('REGION_RESULT', { profileName: 'dev', region });
  press('Try again');
  expect(screen.getByLabelText('Draft in orders')).toBeTruthy();
  expect(screen.getByText('1 unsaved change')).toBeTruthy();
  // The host of the manager stands outside the crash boundary, so neither the error nor the new
  // attempt builds another one.
  expect(managers.built).toBe(1);
});

describe('a session that ended', () => {
  test('repeats what it interrupted as soon as it is back', async () => {
    const window = openMainWindow();
    // The repeated request may carry another requestKey and streamId, so they are left out of the
    // comparison.
    const { requestKey, streamId, ...request } = failToRead(window, 'orders', expired);
    window.tell('UI/NEW_TAB');
    // This message sounds like an ended session, but its kind is "other", so the request must not
    // be repeated.
    failToRead(window, 'users', {
      kind: 'other',
      name: 'ValidationException',
      message: 'Your credentials have expired',
    });
    window.tell('SESSION/REFRESHED', { profileName: 'dev' });
    // The two presses sent the first two requests. What follows them must be exactly one, the
    // interrupted read of orders.
    expect(window.sentOn('FETCH_DATA_REQUEST').slice(2)).toMatchObject([request]);
    await screen.findByText('Session refreshed for profile dev; re-running 1 interrupted request.');
  });

  test.each<[string, Partial<ProfileSummary>, RegExp]>([
    ['keys of its own', {}, /^Your session has expired/],
    ['single sign-on', { sso: true }, /^Your session has expired/],
    ['a code', { mfaSerial: 'arn:mfa/me' }, /^The session for profile dev has expired/],
  ])('of a profile with %s is told once, whatever failed for it', async (_way, facts, notice) => {
    const window = openMainWindow([profileWith('dev', facts)]);
    press('orders');
    window.tell('UI/NEW_TAB');
    press('users');
    // With a code the backend also reports the end of the session itself, before the requests
    // fail.
    if (facts.mfaSerial) window.tell('SESSION/AUTH_REQUIRED', { profileName: 'dev', method: 'mfa', error: codeNeeded });
    // Two tables fail twice each, once for the rows and once for the details, which makes four
    // errors for a single notice.
    for (const request of window.sentOn('FETCH_DATA_REQUEST')) {
      const { tablePath: path, key } = request;
      window.tell('FETCH_DATA_ERROR', { ...request, path, error: expired });
      window.tell('TABLE_DETAILS_RESULT', { path, key, error: expired });
    }
    // A few frames, after which nothing is on its way any more.
    await act(() => wait(100));
    const notices = screen.getAllByRole('button', { name: 'Close notification' });
    // The list has one element, so a second notice fails the test whatever it says.
    expect(notices.map(({ parentElement }) => parentElement?.textContent)).toEqual([expect.stringMatching(notice)]);
  });

  test('is told of the profile of the table, until all that have ended are back', async () => {
    // Gives the texts on the page that speak of an ended session, after a wait for late notices.
    // With none it gives an empty list, where getAllByText would throw.
    const seen = async () => {
      await act(() => wait(50));
      return screen.queryAllByText(/expired|Renew/).map(({ textContent }) => textContent);
    };
    const window = openMainWindow([profileWith('dev'), profileWith('prod', { sso: true }), profileWith('test')]);
    press('orders');
    const request = window.sentOn('FETCH_DATA_REQUEST')[0]!;
    // The user is on prod when the answer for the dev table arrives, yet the notice has to name
    // dev.
    choose('prod');
    dismissToast();
    window.tell('FETCH_DATA_ERROR', { ...request, path: request.tablePath, error: expired });
    expect(await seen()).toContainEqual(expect.stringContaining('Renew the credentials of profile dev'));
    window.tell('SESSION/REFRESHED', { profileName: 'dev' });
    expect(await seen()).toEqual([]);

    // Earlier ends belong to a notice of their own.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
    for (const profileName of ['prod', 'test'])
      window.tell('SESSION/AUTH_REQUIRED', { profileName, method: 'sso', error: codeNeeded });
    window.tell('SESSION/REFRESHED', { profileName: 'prod' });
    // One of the two is back, but the notice stays and still counts both until the other one works
    // too.
    expect(await seen()).toEqual([expect.stringContaining('The sessions of 2 profiles have expired')]);
    // A loaded profile counts as back as well, even without SESSION/REFRESHED.
    window.tell('PROFILE_RESULT', profileWith('test'));
    expect(await seen()).toEqual([]);
    // Date.now returns one fixed time until this, which would otherwise reach the tests that
    // follow.
    vi.restoreAllMocks();
  });

  test('asks for a code only on a tab of its own profile', () => {
    const window = openMainWindow([profileWith('dev', { mfaSerial: 'arn:mfa/me' }), profileWith('prod')]);
    press('orders');
    const request = window.sentOn('FETCH_DATA_REQUEST')[0]!;
    window.tell('UI/NEW_TAB');
    // Changes the profile of the new tab; the tab with the dev table stays behind it.
    choose('prod');
    window.tell('FETCH_DATA_ERROR', { ...request, path: request.tablePath, error: expired });
    expect(screen.queryByLabelText('Code for dev')).toBeNull();
    // Back on the dev tab, the failure that arrived in the background now asks for its code.
    window.tell('UI/PREV_TAB');
    expect(screen.getByText('MFA authentication required')).toBeTruthy();
  });
});

test('a connection that cannot be trusted shows as a failure of the whole profile', () => {
  const window = openMainWindow();
  const error: ProfileLoadErrorRecord = { ...codeNeeded, category: 'network', code: 'AWS_TLS_ERROR' };
  // The error comes as the answer for a single table, but the page must speak of the profile.
  failToRead(window, 'orders', error);
  expect(screen.getByText('Profile dev failed to load')).toBeTruthy();
});

describe('reloading a profile', () => {
  test('is asked for once, and given up when the user leaves the profile', async () => {
    const window = openMainWindow([profileWith('dev'), profileWith('prod')]);
    press('Reload profile');
    // The button has already asked and no answer has come, so the command must not send a second
    // request.
    window.tell('UI/RELOAD_PROFILE');
    expect(window.sentOn('RELOAD_PROFILE_REQUEST')).toMatchObject([
      { profileName: 'dev', offlineConfig: { port: 8000 } },
    ]);
    // The profile of the selected tab changes, and the cleanup of the effect in ProfileChange
    // sends the cancel for the profile that was left.
    choose('prod');
    expect(window.sentOn('RELOAD_PROFILE_CANCEL')).toEqual([{ profileName: 'dev' }]);
  });

  test('is not called failed once it has succeeded', async () => {
    const window = openMainWindow();
    // The const assertion keeps the code a literal type instead of a plain string.
    const failure = { profileName: 'dev', code: 'RELOAD_FAILED', message: 'AWS did not answer.' } as const;
    window.tell('RELOAD_PROFILE_RESULT', { status: 'error', ...failure });
    await screen.findByText('Failed to reload dev');
    const outcome = { profileName: 'dev', partial: false, failedRegions: [], profile: profileWith('dev') };
    window.tell('RELOAD_PROFILE_RESULT', { status: 'success', ...outcome });
    await screen.findByText('Profile dev reloaded');
    // The success must take the older failure notice away, not just add its own.
    expect(screen.queryByText('Failed to reload dev')).toBeNull();
  });

  test('takes a code when it needs one, without waiting for another sign-in', () => {
    const window = openMainWindow();
    const outcome = { profileName: 'dev', code: 'MFA_REQUIRED', message: 'Enter a code.', mfaSerial: 'arn' } as const;
    window.tell('RELOAD_PROFILE_RESULT', { status: 'error', ...outcome });
    press('Submit');
    // The code travels with the reload request itself. An MFA_CODE message or the authenticating
    // screen would mean that a separate sign-in had started.
    expect(window.sentOn('RELOAD_PROFILE_REQUEST')).toMatchObject([{ profileName: 'dev', mfaCode: '123456' }]);
    expect(window.sentOn('MFA_CODE')).toEqual([]);
    expect(screen.queryByText('Authenticating profile')).toBeNull();
  });
});

test('a reset of the settings warns of a change that came after its question', async () => {
  const window = openMainWindow();
  // The reset fails on purpose: its error text shows that the request really went out.
  window.onInvoke('RESET_SETTINGS', () => ({ error: 'The disk is full.' }));
  window.tell('UI/RESET_ALL_SETTINGS');
  // Taken after the question was opened, so the dialog could not have known of it then.
  const release = keepPage();
  const reset = () => act(async () => press('Reset all settings'));
  // The first press only brings the warning; the second one, below, confirms it and sends the
  // reset.
  await reset();
  expect(screen.getByText('Changes that are not saved will be lost.')).toBeTruthy();
  expect(screen.queryByText('The disk is full.')).toBeNull();
  await reset();
  await screen.findByText('The disk is full.');
  // Gives up the hold on the page, so that it does not outlast this test.
  release();
});

test('the network is not called gone once it is back', async () => {
  openMainWindow();
  fireEvent(globalThis.window, new Event('offline'));
  await screen.findByText(/^You appear to be offline/);
  fireEvent(globalThis.window, new Event('online'));
  await screen.findByText('Back online.');
  expect(screen.queryByText(/^You appear to be offline/)).toBeNull();
});

test('the theme follows the system until the user chooses one', () => {
  const window = openMainWindow();
  const isDark = () => document.documentElement.classList.contains('dark-mode');
  // The steps run in order, each on the result of the one before: the system turns dark, the user
  // switches to light, and the system reports dark again without effect.
  const themes = [
    () => window.tell('THEME_CHANGED', { theme: 'dark' }),
    () => window.tell('UI/TOGGLE_DARK_MODE'),
    () => window.tell('THEME_CHANGED', { theme: 'dark' }),
  ].map(change => {
    change();
    return isDark();
  });
  expect(themes).toEqual([true, false, false]);
  // The system theme is still recorded while the page shows the one the user chose.
  expect(localStorage.getItem('os_theme')).toBe('dark');
});

describe('notices about profiles', () => {
  const names = Array.from({ length: 39 }, (_, index) => `team-${index}`);
  const notices = () =>
    screen
      .getAllByRole('button', { name: 'Close notification' })
      .map(({ parentElement }) => parentElement?.textContent);

  test('tell the same cause once, and the cause before anything else', async () => {
    const window = openMainWindow(names.map(name => profileWith(name, { sso: true })));
    dismissToast();
    // Each of the 39 profiles fails to load and also loses its session, so 78 events have to end
    // up in two notices.
    for (const name of names) {
      const hint = `Sorvanta could not open a browser for profile "${name}". Run "aws sso login --profile ${name}".`;
      window.tell('PROFILE_INVALID', { name, error: { ...codeNeeded, message: `Sign in to ${name}.`, hint } });
      window.tell('SESSION/AUTH_REQUIRED', { profileName: name, method: 'sso', error: codeNeeded });
    }
    await act(() => wait(100));
    // Sorted, because the order on the page does not matter here. The names in the notice are in
    // text order, so team-10 comes before team-2; three are named and 39 - 3 = 36 are counted.
    expect(notices().toSorted()).toEqual([
      expect.stringMatching(
        /^Failed to load 39 profilesSorvanta could not open a browser for these profiles\. Run "aws sso login --profile team-38"\. \(team-0, team-1, team-10 and 36 more\)/,
      ),
      expect.stringMatching(/^The sessions of 39 profiles have expired\. Sign in again/),
    ]);
  });

  test('are one for many causes, and gone when the profile works again', async () => {
    const window = openMainWindow(['dev', 'expired', 'prod'].map(name => profileWith(name)));
    const fail = (name: string, message: string) =>
      window.tell('PROFILE_INVALID', { name, error: { ...codeNeeded, message } });
    // Finds the title and reads its parent, so title and message run together without a space, as
    // in "devThe keys".
    const seen = async () => {
      await act(() => wait(50));
      return screen.queryAllByText(/^Failed to load/).map(({ parentElement }) => parentElement?.textContent);
    };
    dismissToast();
    // Earlier failures belong to a notice of their own.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
    fail('dev', 'The keys for dev have expired.');
    expect(await seen()).toEqual([expect.stringContaining('Failed to load profile devThe keys for dev have expired.')]);
    window.tell('PROFILE_RESULT', profileWith('dev'));
    expect(await seen()).toEqual([]);
    fail('dev', 'The keys for dev have expired.');
    // A profile named like a word of the message: its name becomes "these profiles", while the
    // "expired" at the end has to stay.
    fail('expired', 'The keys for expired have expired.');
    expect(await seen()).toEqual([
      expect.stringContaining('2 profilesThe keys for these profiles have expired. (dev, expired)'),
    ]);
    // A second cause no longer fits one message, so the notice lists the three names and points to
    // the list of profiles.
    fail('prod', 'No answer.');
    expect(await seen()).toEqual([
      'Failed to load 3 profilesChoose one in the list of profiles to see why: dev, expired, prod.',
    ]);
    // Leaving the profile of the tab withdraws the failure notices, through the same cleanup that
    // cancels a reload.
    choose('prod');
    expect(await seen()).toEqual([]);
    vi.restoreAllMocks();
  });

  test.each([
    ['come late', { connecting: true }, []],
    ['follow the sign-in of another one', { authenticationRequired: true }, [{ connecting: true }]],
  ])('are silent about profiles that only %s', async (_case, facts, progress) => {
    const window = openMainWindow([profileWith('dev'), profileWith('late', { ...facts, regions: [] })]);
    dismissToast();
    // The empty step at the end is the profile fully loaded. The first case sends just that; the
    // second sends a connecting profile before it.
    for (const step of [...progress, {}]) window.tell('PROFILE_RESULT', profileWith('late', step));
    choose('late');
    expect(screen.getByLabelText('Tables of late')).toBeTruthy();
    // A notice may come late, so its absence means something only after this wait.
    await act(() => wait(100));
    expect(screen.queryByText('Profile late loaded')).toBeNull();
  });
});
