/*
 * Runs the welcome page inside the whole main window, with recent tables put in local storage and
 * the messages to the backend checked.
 */
import { fireEvent, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { openMainWindow, press } from '../../../../test/support/mainWindow';

vi.mock('../screens', () => import('../../../../test/support/fakeScreens'));

beforeEach(() => localStorage.clear());

test('a table that was open lately opens in a new tab', () => {
  // The list mixes a number, a full table path and a text without separators: the page must cope
  // with entries that are no paths.
  localStorage.setItem('recentlyOpenedTables', JSON.stringify([1, 'dev#eu-west-1#users', 'odd']));
  const window = openMainWindow();
  expect(screen.getByRole('button', { name: 'odd' })).toBeTruthy();
  press(/^users.*dev \/ eu-west-1$/);
  // The first tab stays; the table gets one of its own.
  expect(screen.getAllByRole('tab')).toHaveLength(2);
  expect(window.sentOn('TABLE_DETAILS_REQUEST')).toMatchObject([{ tablePath: 'dev#eu-west-1#users' }]);
});

test('the page stays away once the user has turned it off', () => {
  const window = openMainWindow();
  fireEvent.click(screen.getByRole('checkbox', { name: 'Show welcome page on startup' }));
  window.tell('UI/NEW_TAB');
  expect(screen.queryByText('Recently opened')).toBeNull();
});
