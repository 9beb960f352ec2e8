/*
 * These tests cover what the window sets up around its screens: the colour scheme before loading,
 * the Select All guard, and the path from a failed render through `onRenderError` to the crash
 * reporter. They work on the real document and `localStorage`, and the crash test steers its
 * component through a variable of the module.
 */
import { readFileSync } from 'node:fs';
import { runInThisContext } from 'node:vm';
import { fireEvent, render, screen } from '@testing-library/react';
import { ErrorBoundary } from 'react-error-boundary';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../../../test/support/fakePlatform';
import { setPlatform } from '../../../platform';
import { setSetting } from '../../../utils/SettingsProvider';
import { isDarkTheme } from '../../../utils/theme';
import { CrashScreen } from './CrashScreen';
import { crashReporter } from './crashReporter';
import { onRenderError } from './onRenderError';
import { refuseSelectingPage } from './refuseSelectingPage';

beforeEach(() => localStorage.clear());

test.each([undefined, '', 'light', 'dark', 'follow_os_setting', 'sepia'])(
  'the page is coloured before it loads as it is afterwards, with the theme %s',
  userTheme => {
    if (userTheme !== undefined) localStorage.setItem('user_theme', userTheme);
    const script = readFileSync('src/interface/public/theme.js', 'utf8');
    // Each of the six user themes meets three system themes, 18 combinations in all. `isDarkTheme`
    // gives the expected answer, so the script and the module have to agree on every one.
    for (const systemTheme of ['', 'light', 'dark']) {
      localStorage.setItem('os_theme', systemTheme);
      // The script runs against the global object, as a script tag would, and cannot see the
      // variables of this test.
      runInThisContext(script);
      expect(document.documentElement.style.colorScheme).toBe(isDarkTheme() ? 'dark' : 'light');
    }
  },
);

test('Select All works in a field and leaves the rest of the window unmarked', () => {
  document.addEventListener('keydown', refuseSelectingPage);
  render(<input aria-label="Name" />);
  // False says that the browser does nothing of its own.
  const pressIn = (element: Element) => fireEvent.keyDown(element, { key: 'a', ctrlKey: true });
  expect([pressIn(screen.getByLabelText('Name')), pressIn(document.body)]).toEqual([true, false]);
  expect(fireEvent.keyDown(document.body, { key: 'a' })).toBe(true);
});

/**
 * Kept outside the component, so that the test can mend or break the next render without passing
 * props.
 */
let isBroken = true;

function Screen() {
  if (isBroken) throw new Error('Cannot draw password=hunter2');
  return 'Drawn';
}

test('a crash is shown, reported without secrets unless reports are off, and can be tried again', () => {
  setPlatform(createFakePlatform());
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const report = vi.spyOn(crashReporter, 'captureException');
  const draw = () =>
    render(
      <ErrorBoundary FallbackComponent={CrashScreen} onError={onRenderError}>
        <Screen />
      </ErrorBoundary>,
    );

  const { unmount } = draw();
  const [reported] = report.mock.calls[0]!;
  expect(reported.message).toMatch(/^Cannot draw/);
  // The stack is checked too, because an error's stack usually repeats its message.
  expect(`${reported.message}${reported.stack}`).not.toContain('hunter2');
  // Mended before the click, since trying again renders `Screen` at once.
  isBroken = false;
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }));
  expect(screen.getByText('Drawn')).toBeTruthy();
  unmount();

  isBroken = true;
  setSetting('disableCrashAnalytics', true);
  draw();
  // The spy still holds the call of the first crash, so a count of one means that the second crash
  // added none.
  expect(report).toHaveBeenCalledOnce();
});
