/*
 * Drives the popup as a user would, inside a real tabs provider, and compares what is stored with
 * what the selected tab reports. The steps build on each other within one test, so their order
 * matters.
 */
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useContext } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { getSelectedTab, getTabAutoRefresh, TabsContext, TabsProvider } from '../../../state/tabs';
import { getFetchingOptions } from '../../../utils/fetchingOptions';
import { FetchingOptionsPopup } from './FetchingOptionsPopup';

// Options outlive a render, so each test has to start from empty storage.
beforeEach(() => localStorage.clear());
afterEach(cleanup);

/**
 * Makes the tab's own auto-refresh readable: an `output` element has the role `status`, by which
 * the test finds it.
 */
function AutoRefreshOfTab() {
  const { state } = useContext(TabsContext);
  const tab = getSelectedTab(state);
  return <output>{String(tab && getTabAutoRefresh(tab))}</output>;
}

/**
 * The triple click selects the old text so that typing replaces it, and Tab leaves the field, for
 * inputs that hand over their value on blur.
 */
async function enter(name: string, text: string) {
  await userEvent.tripleClick(screen.getByLabelText(name));
  await userEvent.keyboard(text);
  await userEvent.tab();
}

test('every change is kept at once, and the open tab follows the auto-refresh switch', async () => {
  render(
    <TabsProvider>
      <FetchingOptionsPopup />
      <AutoRefreshOfTab />
    </TabsProvider>,
  );
  await enter('Items per page', '50');
  await userEvent.click(screen.getByText('Enable Streaming'));
  await userEvent.click(screen.getByText('Stream safety limits'));
  await enter('Maximum duration (seconds)', '5');
  expect(getFetchingOptions()).toMatchObject({ paginationLimit: 50, checked: false, maxStreamDurationSeconds: 5 });
  // The changes so far must not have touched the tab's refresh; only the switch may turn it on.
  expect(screen.getByRole('status').textContent).toBe('false');
  await userEvent.click(screen.getByRole('switch', { name: 'Auto-refresh' }));
  expect(screen.getByRole('status').textContent).toBe('true');

  // Emptying the field brings back the default of 100 and not the 50 entered above.
  await enter('Items per page', '{Delete}');
  expect(getFetchingOptions().paginationLimit).toBe(100);
});
