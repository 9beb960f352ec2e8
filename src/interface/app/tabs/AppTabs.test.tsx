/*
 * Opens the main window with a list of profiles in every test, drives it by messages through tell
 * and by clicks through press, and then checks what stands on the screen or, through sentOn, which
 * requests went out. The screens module is replaced by fakes, so the subject is which screen is in
 * front, when, and for which profile. The first group follows a sign-in from its prompt over its
 * progress back to the tab; the later tests cover what a tab keeps while covered, the strip, the
 * sections and the side panel. Steps within a test build on each other, so their order matters.
 */
import { act, fireEvent, screen, within } from '@testing-library/react';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { openMainWindow, press, profileWith } from '../../../../test/support/mainWindow';
import type { ProfileLoadErrorRecord, ProfileSummary } from '../../../shared/protocol/connections';
import { getSetting, setSetting } from '../../utils/SettingsProvider';

// Vitest lifts this call above the imports, so the fakes are in place before the main window loads
// the real screens.
vi.mock('../screens', () => import('../../../../test/support/fakeScreens'));

/**
 * A profile that signs in by MFA and has no session. Tests that want one with a session set
 * authenticationRequired to false or leave it out.
 */
const mfa = { mfaSerial: 'arn:mfa/me', authenticationRequired: true };
/**
 * Serves both as the reason in session messages and as the error of a profile that failed to load.
 * It is retryable, so the test of the offered buttons overrides that field for its second row.
 */
const expired: ProfileLoadErrorRecord = {
  kind: 'SorvantaProfileLoadError',
  version: 1,
  category: 'credentials',
  code: 'AWS_CREDENTIALS_EXPIRED',
  retryable: true,
  message: 'The session expired.',
  profile: 'prod',
  operation: 'refresh-credentials',
  timestamp: '',
  cause: { name: 'Error', message: '' },
};

// The tests of this file share one storage, and what one of them leaves there would otherwise
// reach the next.
beforeEach(() => localStorage.clear());

/**
 * Looked up anew on each call. Queries by label also find hidden elements and throw when there is
 * none, so a call that returns proves that the input is still in the document, even behind
 * something else.
 */
const draft = () => screen.getByLabelText<HTMLInputElement>('Draft in orders');
/**
 * Looks for the hidden attribute on the element and its ancestors, which is how tabs and kept
 * sections are covered without being unmounted.
 */
const isShown = (element: HTMLElement) => element.closest('[hidden]') === null;
const choose = (profile: string) =>
  fireEvent.change(screen.getByLabelText('Active profile'), { target: { value: profile } });

describe('the sign-in of a profile', () => {
  test('comes back to its prompt when the code is skipped, and to the tab when it was right', () => {
    const window = openMainWindow([profileWith('dev', mfa)]);
    press('Authenticate');
    press('Skip profile');
    expect(screen.getByText('MFA authentication required')).toBeTruthy();

    press('Authenticate');
    press('Submit');
    expect(screen.getByText('Authenticating profile')).toBeTruthy();
    // Submitting the code does not open the tab by itself. The progress notice stays until this
    // result brings the profile without authenticationRequired.
    window.tell('PROFILE_RESULT', profileWith('dev', { mfaSerial: 'arn:mfa/me' }));
    expect(screen.getByText('Recently opened')).toBeTruthy();
  });

  test('concerns only the tabs of that profile', async () => {
    const window = openMainWindow([profileWith('dev'), profileWith('prod', { mfaSerial: 'arn:mfa/me' })]);
    // The name carries the "profile " prefix that section headings of the AWS config file have,
    // and must still lead to the record named prod. The tab in front belongs to dev and has to
    // stay as it is.
    window.tell('SESSION/AUTH_REQUIRED', { profileName: 'profile prod', method: 'mfa', error: expired });
    await screen.findByText(/The session for profile prod has expired. Enter a new MFA code/);
    expect(screen.getByText('Recently opened')).toBeTruthy();
    // No prompt for a code may cut in while another profile is in front. Only the message tells of
    // the expiry.
    expect(screen.queryByLabelText(/^Code for/)).toBeNull();

    choose('prod');
    expect(screen.getByText('MFA authentication required')).toBeTruthy();
  });

  test('asks for the code at once when the profile is in front', () => {
    const window = openMainWindow([profileWith('dev', { mfaSerial: 'arn:mfa/me' })]);
    window.tell('SESSION/AUTH_REQUIRED', { profileName: 'dev', method: 'mfa', error: expired });
    expect(screen.getByLabelText('Code for dev')).toBeTruthy();
  });

  test('asks for a code when the profile is chosen, but not while its session lasts', () => {
    // The later field wins in the spread, so this profile keeps its MFA device but has a session.
    // Having a device alone must not bring up the prompt.
    const signedIn = profileWith('signed-in', { ...mfa, authenticationRequired: false });
    openMainWindow([profileWith('dev'), signedIn, profileWith('waiting', mfa)]);
    choose('signed-in');
    expect(screen.queryByLabelText(/^Code for/)).toBeNull();
    choose('waiting');
    expect(screen.getByLabelText('Code for waiting')).toBeTruthy();
  });

  test.each(['sso', 'credential-process'] as const)('needs no user once %s was renewed elsewhere', method => {
    // Gives dev the one fact that fits the method under test, so both rows go through the same
    // steps.
    const own = method === 'sso' ? { sso: true } : { credentialProcess: 'configured' as const };
    const window = openMainWindow([profileWith('dev', own)]);
    window.tell('SESSION/AUTH_REQUIRED', { profileName: 'dev', method, error: expired });
    // The button shows that an expired session waits for the user, even where a credential process
    // could run without one.
    expect(screen.getByRole('button', { name: 'Authenticate' })).toBeTruthy();
    // This message alone opens the tab again: nothing was pressed and no PROFILE_RESULT has come.
    window.tell('SESSION/REFRESHED', { profileName: 'dev' });
    expect(screen.getByText('Recently opened')).toBeTruthy();
  });

  test('stays on the prompt when nobody will answer', () => {
    // Unlike the profiles that show progress in the tests below, dev has no sso fact here. The
    // request still goes out, but the prompt must remain, so that the user can press again.
    const window = openMainWindow([profileWith('dev')]);
    window.tell('SESSION/AUTH_REQUIRED', { profileName: 'dev', method: 'sso', error: expired });
    press('Authenticate');
    expect(window.sentOn('SSO_REQUEST')).toEqual([{ profileName: 'dev' }]);
    expect(screen.getByRole('button', { name: 'Authenticate' })).toBeTruthy();
  });

  test('runs a credential process once when its profile is chosen, and not again while the session lasts', () => {
    const tooling = profileWith('tooling', { credentialProcess: 'configured' });
    // The same profile without a session. The plain record is sent later as the result that ends
    // the sign-in.
    const waiting = { ...tooling, authenticationRequired: true };
    const window = openMainWindow([profileWith('dev'), waiting, profileWith('prod')]);
    choose('tooling');
    expect(screen.getByText('Authenticating profile')).toBeTruthy();
    // A failure of prod and a result for dev both arrive while tooling is signing in. Neither may
    // end its progress, which only news of tooling itself can do.
    window.tell('SESSION/REFRESH/ERROR', { profileName: 'prod', error: expired });
    window.tell('PROFILE_RESULT', profileWith('dev'));
    expect(screen.getByText('Authenticating profile')).toBeTruthy();
    window.tell('PROFILE_RESULT', tooling);
    choose('dev');
    choose('tooling');
    expect(screen.getByText('Recently opened')).toBeTruthy();
    // Tooling was chosen twice but asked for once, because it already had a session the second
    // time.
    expect(window.sentOn('CREDENTIAL_PROCESS_REQUEST')).toEqual([{ profileName: 'tooling' }]);
  });

  // Each row holds the words for the test title, the facts that decide the way of signing in, and
  // the text expected in the prompt.
  test.each<[string, Partial<ProfileSummary>, string]>([
    ['single sign-on', { sso: true }, 'AWS SSO authentication required'],
    ['a source profile', { sourceProfile: 'prod' }, 'Sign in to prod, on which this profile is based'],
  ])('by %s is asked for until this very profile has a session', (_way, facts, text) => {
    const waiting = profileWith('dev', { ...facts, authenticationRequired: true });
    const window = openMainWindow([waiting, profileWith('prod')]);
    // A part of the text is enough, because the sentence about a source profile goes on after the
    // words given in the table.
    const isAsking = () => screen.queryByText(text, { exact: false }) !== null;
    choose('dev');
    // In the second row prod is the source of dev, and even its session does not count as one for
    // dev.
    window.tell('PROFILE_RESULT', profileWith('prod'));
    expect(isAsking()).toBe(true);
    press('Authenticate');
    // The request names dev in both rows, also when the session comes from its source.
    expect(window.sentOn('SSO_REQUEST')).toEqual([{ profileName: 'dev' }]);
    window.tell('PROFILE_RESULT', profileWith('dev', facts));
    expect(screen.getByText('Recently opened')).toBeTruthy();
  });

  test('that runs goes on while the user looks at another profile', () => {
    const waiting = profileWith('dev', { sso: true, authenticationRequired: true });
    const window = openMainWindow([waiting, profileWith('prod')]);
    choose('dev');
    press('Authenticate');
    // The running sign-in belongs to the profile and not to what is on the screen, so it must
    // still show as running when dev is chosen again.
    choose('prod');
    expect(screen.getByText('Recently opened')).toBeTruthy();
    choose('dev');
    expect(screen.getByText('Authenticating profile')).toBeTruthy();
    press('Open the sign-in page again');
    // The second entry comes from the button in the progress notice, which sends the same request
    // once more.
    expect(window.sentOn('SSO_REQUEST')).toEqual([{ profileName: 'dev' }, { profileName: 'dev' }]);
  });

  test('for a role over single sign-on shows how its source is doing, and keeps the keyboard in the tab', () => {
    const waiting = { authenticationRequired: true };
    // Both lack a session, and role gets its own through company. Signing in from the tab of role
    // therefore has to show the progress of company.
    openMainWindow([
      profileWith('role', { ...waiting, sourceProfile: 'company' }),
      profileWith('company', { ...waiting, sso: true }),
    ]);
    choose('role');
    const button = screen.getByRole('button', { name: 'Authenticate' });
    button.focus();
    press('Authenticate');
    expect(screen.getByText('Authenticating profile')).toBeTruthy();
    expect(screen.getByRole('button', { name: 'Open the sign-in page again' })).toBeTruthy();
    // The focused button disappears together with the prompt. Focus would fall back to the body if
    // it were not moved to the main area of the tab.
    expect(document.activeElement?.tagName).toBe('MAIN');
  });

  // The last column lists the buttons in their order. A retryable error offers Retry and any other
  // Reload profiles; Authenticate is added only where the profile has a way to sign in, which the
  // third row lacks.
  test.each<[string, Partial<ProfileSummary>, string[]]>([
    ['can be repeated', { sso: true, error: expired }, ['Retry', 'Authenticate']],
    ['cannot', { sso: true, error: { ...expired, retryable: false } }, ['Reload profiles', 'Authenticate']],
    ['needs nobody', { error: expired }, ['Retry']],
  ])('that failed and %s offers what may help', (_case, facts, buttons) => {
    openMainWindow([profileWith('dev', facts)]);
    const panel = screen.getByText('Profile dev failed to load');
    expect(
      within(panel)
        .getAllByRole('button')
        .map(({ textContent }) => textContent),
    ).toEqual(buttons);
  });
});

test('a profile that failed is tried again alone, while the others stay', () => {
  const window = openMainWindow([profileWith('dev', { error: expired }), profileWith('prod')]);
  choose('dev');
  press('Retry');
  // The match is partial, so the request may carry further fields, but there must be exactly one
  // and it must name dev.
  expect(window.sentOn('RELOAD_PROFILE_REQUEST')).toMatchObject([{ profileName: 'dev' }]);
  expect(screen.getByText('Connecting to profile')).toBeTruthy();
  const profile = profileWith('dev');
  window.tell('RELOAD_PROFILE_RESULT', {
    status: 'success',
    profileName: 'dev',
    profile,
    partial: false,
    failedRegions: [],
  });
  expect(screen.getByText('Recently opened')).toBeTruthy();
});

describe('a tab', () => {
  test('keeps what was typed into it behind a sign-in, a section and other tabs', () => {
    const window = openMainWindow();
    press('orders');
    // Written straight into the DOM node, past React. The text survives only if this very node
    // stays mounted, so a remount anywhere below would lose it.
    draft().value = 'half a thought';
    const steps = [
      () => window.tell('SESSION/AUTH_REQUIRED', { profileName: 'dev', method: 'sso', error: expired }),
      () => window.tell('PROFILE_RESULT', profileWith('dev')),
      () => press('Operation Builder'),
      () => press('Tables'),
      () => window.tell('UI/NEW_TAB'),
      () => window.tell('UI/PREV_TAB'),
    ];
    // Each step covers or uncovers the table in turn, and draft() would throw if one of them had
    // removed the input.
    const seen = steps.map(step => {
      step();
      return isShown(draft());
    });
    // In order: behind the sign-in, back after the result, behind Operation Builder, back in
    // Tables, behind a new tab, and back in the first one.
    expect(seen).toEqual([false, true, false, true, false, true]);
    // Loading all profiles again replaces the list that the tab relies on, which must neither
    // cover nor reset it.
    window.tell('UI/RELOAD_PROFILES');
    window.tell('PROFILES_RESULT', [profileWith('dev')]);
    expect([isShown(draft()), draft().value]).toEqual([true, 'half a thought']);
  });

  test('takes the keyboard along when another one comes in front', () => {
    const window = openMainWindow();
    press('orders');
    draft().focus();
    // The draft stays in front, so focus must not move, although the command changes what is
    // beside it.
    window.tell('UI/TABLES');
    expect(document.activeElement).toBe(draft());
    window.tell('UI/NEW_TAB');
    expect(document.activeElement?.tagName).toBe('MAIN');
    // Every tab has a main area of its own. The text proves that focus went to the one of the new
    // tab and not to the hidden one.
    expect(document.activeElement?.textContent).toContain('Recently opened');
  });

  test('without a table says so to a command that needs one', async () => {
    const window = openMainWindow();
    window.tell('UI/SAVE_AS/CSV');
    expect(await screen.findByText('Select a table first.')).toBeTruthy();
  });

  test('does not change behind an open dialog', () => {
    const window = openMainWindow();
    // Put into the body outside the React tree, so the commands can only notice it by its role and
    // aria-modal. It also has to be removed by hand.
    const dialog = document.body.appendChild(document.createElement('div'));
    dialog.setAttribute('role', 'dialog');
    dialog.setAttribute('aria-modal', 'true');
    const runCommands = () => {
      for (const command of ['UI/NEW_TAB', 'UI/TABLES', 'UI/COMMANDER'] as const) window.tell(command);
      // The number of tabs in the strip, whether the list of tables is open, and whether the
      // palette is open.
      return [
        screen.queryAllByRole('tab').length,
        screen.queryByLabelText('Tables of dev') !== null,
        screen.queryByLabelText('Command palette') !== null,
      ];
    };
    // Nothing has moved: a single tab has no strip, hence 0. Once the dialog is gone the same
    // commands add a second tab, close the list of tables and open the palette, which gives 2,
    // false and true.
    expect(runCommands()).toEqual([0, true, false]);
    dialog.remove();
    expect(runCommands()).toEqual([2, false, true]);
  });

  test('waits for a profile when there is none left, and then goes on', () => {
    const window = openMainWindow();
    press('orders');
    // First the list becomes empty, then dev returns. The table is only hidden meanwhile, since
    // draft() still finds its input in the first round.
    const seen = [[], [profileWith('dev')]].map(profiles => {
      window.tell('PROFILES_RESULT', profiles);
      return {
        isAsking: screen.queryByText('No usable profile') !== null,
        hasProfiles: screen.queryByLabelText('Active profile') !== null,
        hasTables: screen.queryByLabelText('Tables of dev') !== null,
        isTableShown: isShown(draft()),
      };
    });
    expect(seen).toEqual([
      { isAsking: true, hasProfiles: false, hasTables: false, isTableShown: false },
      { isAsking: false, hasProfiles: true, hasTables: true, isTableShown: true },
    ]);
  });

  test('says why its table could not be opened, and tries again', () => {
    const window = openMainWindow();
    const error = { kind: 'missing', name: 'ResourceNotFoundException', message: 'Gone' } as const;
    // Answers every request with the same error and hands path and key back as they came, so that
    // the answer can be matched to its request.
    window.onSend('TABLE_DETAILS_REQUEST', ({ tablePath: path, key }) =>
      window.emit('TABLE_DETAILS_RESULT', { path, key, error }),
    );
    press('orders');
    expect(screen.getByText('Table orders could not be opened')).toBeTruthy();
    press('Retry');
    // One request from opening orders and one from Retry.
    expect(window.sentOn('TABLE_DETAILS_REQUEST')).toHaveLength(2);
  });
});

test('the strip of tabs appears with the second one and closes each without choosing it', () => {
  const window = openMainWindow();
  press('orders');
  expect(screen.queryByRole('tablist')).toBeNull();
  window.tell('UI/NEW_TAB');
  press('users');
  window.tell('UI/NEW_TAB');
  // A direct click needs act, so that React has rendered its effect before the next line looks.
  act(() => screen.getByRole('tab', { name: /orders/ }).click());
  expect(isShown(draft())).toBe(true);

  // Three tabs are open and orders is in front. Closing users must leave two and keep orders
  // selected, although the button is part of the strip.
  press('Close users');
  expect(screen.getAllByRole('tab')).toHaveLength(2);
  expect(screen.getByRole('tab', { selected: true }).textContent).toBe('orders');
  press('Close New Tab');
  // Only orders is left by now. Closing the last tab still leaves one panel in the window.
  window.tell('UI/CLOSE_TAB');
  expect(screen.getAllByRole('tabpanel')).toHaveLength(1);
});

test('a section shows its own panel and content, and asks for a table when it needs one', () => {
  openMainWindow();
  press('Operation Builder');
  expect(screen.getByText('No table selected', { selector: 'div' })).toBeTruthy();
  press('Tables');
  press('orders');
  press('Operation Builder');
  // The element itself is held, so that the check after the change of section can tell a hidden
  // node from one that was removed.
  const operations = screen.getByText('Operations on orders');
  expect(isShown(operations)).toBe(true);
  press('History');
  // What was typed there stays.
  expect([operations.isConnected, isShown(operations)]).toEqual([true, false]);
  expect(within(screen.getByRole('tabpanel')).getByText('History of orders')).toBeTruthy();
  // Pressing the section that is already open closes it and leads back to the items of the table.
  press('History');
  expect(screen.queryByText('History of orders')).toBeNull();
  expect(isShown(draft())).toBe(true);
});

test('the side panel has a width between 220 and 600 pixels, which is remembered', () => {
  // Beyond the upper limit on purpose: a stored width has to be brought into the range as well.
  setSetting('sidebarWidth', 1000);
  openMainWindow();
  const edge = screen.getByRole('separator', { name: 'Resize sidebar' });
  // Returns the width that the edge announces and the one that is stored, which must agree after
  // each key.
  const widthAfter = (key: string) => {
    fireEvent.keyDown(edge, { key });
    return [edge.ariaValueNow ?? edge.getAttribute('aria-valuenow'), getSetting('sidebarWidth')];
  };
  // From 1000 the width is cut to 600. Home goes to the minimum of 220, the left arrow cannot go
  // below it, and the right arrow then adds 20 to give 240.
  expect(widthAfter('ArrowRight')).toEqual(['600', 600]);
  expect(widthAfter('Home')).toEqual(['220', 220]);
  expect(widthAfter('ArrowLeft')).toEqual(['220', 220]);
  expect(widthAfter('ArrowRight')).toEqual(['240', 240]);

  // jsdom has none.
  edge.setPointerCapture = () => {};
  // The pointer moves from 100 to 150, so 50 is added to 240. The edge shows 290 at once, while
  // the setting keeps 240 until the pointer is released.
  fireEvent.pointerDown(edge, { button: 0, pointerId: 1, clientX: 100 });
  fireEvent.pointerMove(edge, { pointerId: 1, clientX: 150 });
  expect([edge.getAttribute('aria-valuenow'), getSetting('sidebarWidth')]).toEqual(['290', 240]);
  fireEvent.pointerUp(edge, { pointerId: 1 });
  expect(getSetting('sidebarWidth')).toBe(290);
});
