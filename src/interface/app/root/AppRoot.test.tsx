import { fireEvent, screen } from '@testing-library/react';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { managers } from '../../../../test/support/fakeScreens';
import { type OpenWindow, openMainWindow, press, profileWith } from '../../../../test/support/mainWindow';
import type { ProfileLoadErrorRecord } from '../../../shared/protocol/connections';
import type { FetchDataRequest, RequestFailure } from '../../../shared/protocol/tables';

vi.mock('../screens', () => import('../../../../test/support/fakeScreens'));

beforeEach(() => localStorage.clear());

const choose = (profile: string) =>
  fireEvent.change(screen.getByLabelText('Active profile'), { target: { value: profile } });
const expired: RequestFailure = { name: 'ExpiredTokenException', code: 'ExpiredTokenException', message: 'Expired' };

/** Opens the table in the selected tab, where reading it fails. */
function failToRead(window: OpenWindow, table: string, error: RequestFailure): FetchDataRequest {
  press(table);
  const request = window.sentOn('FETCH_DATA_REQUEST').at(-1)!;
  window.tell('FETCH_DATA_ERROR', { ...request, path: request.tablePath, error });
  return request;
}

test('writes on their way keep their manager while all profiles load again', () => {
  managers.built = 0;
  const window = openMainWindow();
  window.tell('UI/RELOAD_PROFILES');
  expect(screen.getByText('Loading profiles')).toBeTruthy();
  window.tell('PROFILE_RESULT', profileWith('dev'));
  expect(screen.getByText('Loading profiles')).toBeTruthy();
  window.tell('PROFILES_RESULT', [profileWith('dev')]);
  expect(screen.getByText('Recently opened')).toBeTruthy();
  expect(managers.built).toBe(1);
});

describe('a session that ended', () => {
  test('repeats what it interrupted as soon as it is back', async () => {
    const window = openMainWindow();
    const { requestKey, streamId, ...request } = failToRead(window, 'orders', expired);
    window.tell('UI/NEW_TAB');
    failToRead(window, 'users', { name: 'ValidationException', message: 'No credentials problem' });
    window.tell('SESSION/REFRESHED', { profileName: 'dev' });
    expect(window.sentOn('FETCH_DATA_REQUEST').slice(2)).toMatchObject([request]);
    await screen.findByText('Session refreshed for profile dev; re-running 1 interrupted request.');
  });

  test('asks for a code only on a tab of its own profile', () => {
    const window = openMainWindow([profileWith('dev', { mfaSerial: 'arn:mfa/me' }), profileWith('prod')]);
    press('orders');
    const request = window.sentOn('FETCH_DATA_REQUEST')[0]!;
    window.tell('UI/NEW_TAB');
    choose('prod');
    window.tell('FETCH_DATA_ERROR', { ...request, path: request.tablePath, error: expired });
    expect(screen.queryByLabelText('Code for dev')).toBeNull();
    window.tell('UI/PREV_TAB');
    expect(screen.getByText('MFA authentication required')).toBeTruthy();
  });
});

test('a connection that cannot be trusted shows as a failure of the whole profile', () => {
  const window = openMainWindow();
  const error: ProfileLoadErrorRecord = {
    kind: 'SorvantaProfileLoadError',
    version: 1,
    category: 'network',
    code: 'AWS_TLS_ERROR',
    retryable: false,
    message: 'The certificate is not trusted.',
    profile: 'dev',
    operation: 'load-region',
    timestamp: '',
    cause: { name: 'Error', message: '' },
  };
  failToRead(window, 'orders', error);
  expect(screen.getByText('Profile dev failed to load')).toBeTruthy();
});

describe('reloading a profile', () => {
  test('is asked for once, and given up when the user leaves the profile', async () => {
    const window = openMainWindow([profileWith('dev'), profileWith('prod')]);
    press('Reload profile');
    window.tell('UI/RELOAD_PROFILE');
    expect(window.sentOn('RELOAD_PROFILE_REQUEST')).toMatchObject([
      { profileName: 'dev', offlineConfig: { port: 8000 } },
    ]);
    choose('prod');
    expect(window.sentOn('RELOAD_PROFILE_CANCEL')).toEqual([{ profileName: 'dev' }]);
  });

  test('takes a code when it needs one, without waiting for another sign-in', () => {
    const window = openMainWindow();
    const outcome = { profileName: 'dev', code: 'MFA_REQUIRED', message: 'Enter a code.', mfaSerial: 'arn' } as const;
    window.tell('RELOAD_PROFILE_RESULT', { status: 'error', ...outcome });
    press('Submit');
    expect(window.sentOn('RELOAD_PROFILE_REQUEST')).toMatchObject([{ profileName: 'dev', mfaCode: '123456' }]);
    expect(window.sentOn('MFA_CODE')).toEqual([]);
    expect(screen.queryByText('Authenticating profile')).toBeNull();
  });
});

test('the theme follows the system until the user chooses one', () => {
  const window = openMainWindow();
  const isDark = () => document.documentElement.classList.contains('dark-mode');
  const themes = [
    () => window.tell('THEME_CHANGED', { theme: 'dark' }),
    () => window.tell('UI/TOGGLE_DARK_MODE'),
    () => window.tell('THEME_CHANGED', { theme: 'dark' }),
  ].map(change => {
    change();
    return isDark();
  });
  expect(themes).toEqual([true, false, false]);
  expect(localStorage.getItem('os_theme')).toBe('dark');
});
