/*
 * Checks how failed regions are gathered into groups, and what the error panel says and offers for
 * them. The grouping is tested as a plain function on hand-made records, the panel by rendering it
 * with different handlers. Copying goes through the clipboard of a fake platform, which is new for
 * each test.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../../test/support/fakePlatform';
import type { ProfileLoadErrorRecord } from '../../../../shared/protocol/connections';
import { setPlatform } from '../../../platform';
import { groupRegionErrors } from './groupRegionErrors';
import { ProfileLoadErrorPanel } from './ProfileLoadErrorPanel';

let fake: FakePlatform;
beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
});

/**
 * Every failure has a hint, so a test can tell whether the panel chose to show it.
 */
function failure(region: string, code: ProfileLoadErrorRecord['code'], message: string): ProfileLoadErrorRecord {
  return {
    kind: 'SorvantaProfileLoadError',
    version: 1,
    category: 'unknown',
    code,
    retryable: false,
    message,
    hint: 'Ask for access.',
    profile: 'dev',
    region,
    operation: 'load-region',
    timestamp: '2026-01-01T00:00:00.000Z',
    cause: { name: code, message },
  };
}

/**
 * The message names the region, as grouping has to see past that name. Another reason gives
 * another message and so another group.
 */
const denied = (name: string, reason = 'Access') => ({
  name,
  tables: [],
  error: failure(name, 'AWS_ACCESS_DENIED', `${reason} denied in region ${name}.`),
});

test('one cause in several regions is one group', () => {
  const disabled = { name: 'af', tables: [], error: failure('af', 'AWS_REGION_DISABLED', 'af is off.') };
  // With the name replaced, us, ap and eu share the key 'AWS_ACCESS_DENIED::Access denied in
  // region {region}.' The text for ca begins with 'Entry' and gets its own key. Region x is stale
  // and skipped.
  const groups = groupRegionErrors(
    [denied('us'), disabled, denied('ap'), denied('eu'), denied('ca', 'Entry'), { ...denied('x'), stale: true }],
    'dev',
  );
  // Groups keep the order in which their first region came, us, af, ca, while the names inside a
  // group are sorted.
  expect(groups.map(({ regions, message, excludable }) => [regions.join(' '), message, excludable])).toEqual([
    ['ap eu us', 'Access denied in 3 regions.', false],
    ['af', 'af is off.', true],
    ['ca', 'Entry denied in region ca.', false],
  ]);
});

test('a panel names the first of many regions and offers only what it can do', () => {
  const { error } = denied('eu');
  const regions = ['g', 'f', 'e', 'd', 'c', 'b', 'a'];
  const { rerender } = render(<ProfileLoadErrorPanel error={error} regions={regions} onExclude={() => {}} />);
  expect(screen.getByText('Regions: a, b, c, d, e, f and 1 more').title).toBe('a, b, c, d, e, f, g');
  // The error has this hint, but `onExclude` suppresses it. The second render goes without that
  // handler and shows it.
  expect(screen.queryByText('Ask for access.')).toBeNull();
  expect(screen.getAllByRole('button', { hidden: false }).map(({ textContent }) => textContent)).toContain(
    'Exclude these regions',
  );

  const retry = vi.fn();
  rerender(<ProfileLoadErrorPanel error={error} onRetry={retry} />);
  expect(screen.getByText('Ask for access.')).toBeDefined();
  screen.getByRole('button', { name: 'Retry' }).click();
  expect(retry).toHaveBeenCalledOnce();
});

test('diagnostics are copied without secrets, and a copy that failed is not called one', async () => {
  const error = { message: 'No', secretAccessKey: 'hidden' };
  render(<ProfileLoadErrorPanel error={error} />);
  const disclosure = screen.getByText('Diagnostics').closest('details')!;
  // The text is made only when React hears the toggle event, so the event is sent by hand right
  // after opening.
  disclosure.open = true;
  fireEvent(disclosure, new Event('toggle'));

  // Only the first call fails. The second reaches the fake's own clipboard, which is read at the
  // end.
  const writeText = vi.spyOn(fake.clipboard, 'writeText').mockRejectedValueOnce(new Error('No clipboard'));
  fireEvent.click(screen.getByRole('button', { name: 'Copy diagnostics' }));
  await expect.poll(() => writeText).toHaveBeenCalled();
  // Finds the button by its old label, which the failed copy must not have changed.
  fireEvent.click(screen.getByRole('button', { name: 'Copy diagnostics' }));
  expect(await screen.findByRole('button', { name: 'Copied' })).toBeDefined();
  // The secret's key stays in the copy; only its value is replaced.
  expect(JSON.parse(await fake.clipboard.readText())).toEqual({ message: 'No', secretAccessKey: '[redacted]' });
});
