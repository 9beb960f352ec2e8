/*
 * Checks the texts of the footer and the timing of the automatic refresh. The first two tables
 * compare whole or partial strings, while the countdown runs on fake timers, so that seconds pass
 * only when a test lets them.
 */
import { act, render, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { TabFetchStats } from '../../../state/tabs';
import { FetchStatsBar } from './FetchStatsBar';
import { stopReasonText } from './stopReasonText';
import { useAutoRefreshCountdown } from './useAutoRefreshCountdown';

// The limit of the time reason is in milliseconds, so 60,000 reads as 60 seconds. The last row
// shows that the default text leaves out a limit even if there is one.
test.each<[TabFetchStats['stopReason'], number | undefined, string]>([
  ['item-limit', 1000, 'Match limit reached (1,000).'],
  ['time-limit', 60_000, 'Time safety limit reached (60 seconds).'],
  ['time-limit', undefined, 'Time safety limit reached.'],
  ['cancelled', undefined, 'Fetching was paused.'],
  [undefined, 5, 'Fetching paused before the end of results.'],
])('the stop reason %s with the limit %s reads "%s"', (stopReason, stopLimit, text) => {
  expect(stopReasonText({ stopReason, stopLimit })).toBe(text);
});

// The stats say eight items, so a row count of 8 adds nothing and 7 adds "now 7 rows". The
// capacity is part of the completed text alone.
test.each([
  [8, false, 'Fetched 8, 1 RCU'],
  [7, false, 'Fetched 8, now 7 rows, 1 RCU'],
  [7, true, 'Incomplete, 8 found, now 7 rows'],
])('with %i rows left of eight (and more to read: %s), the footer says "%s"', (rowCount, isIncomplete, text) => {
  const stats = { miliseconds: 1, items: 8, bytes: 1, scannedCount: 8, consumedCapacity: 1, pages: 1 };
  render(<FetchStatsBar {...{ stats, rowCount, isIncomplete }} operation="scan" isFetching={false} />);
  expect(document.body.textContent).toContain(text);
});

describe('the countdown', () => {
  beforeEach(() => {
    vi.useFakeTimers();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  // An interval of 2.7 is floored to a period of 2 seconds, which the numbers below rely on.
  const start = { isEnabled: true, interval: 2.7, resetKey: 'tab#notes', isPaused: false };
  function startCountdown() {
    const refetch = vi.fn();
    const { result, rerender } = renderHook(useAutoRefreshCountdown, { initialProps: { ...start, refetch } });
    return {
      refetch,
      seconds: () => result.current.secondsLeft,
      // Changes are laid over the start values and not over earlier changes, so an empty object
      // ends a pause.
      change: (changes: Partial<typeof start>) => rerender({ ...start, ...changes, refetch }),
      wait: (seconds: number) => act(() => vi.advanceTimersByTime(seconds * 1000)),
    };
  }

  test('refreshes every time it ends', () => {
    const { refetch, seconds, wait } = startCountdown();
    expect(seconds()).toBe(2);
    wait(1);
    expect([seconds(), refetch.mock.calls.length]).toEqual([1, 0]);
    wait(1);
    expect([seconds(), refetch.mock.calls.length]).toEqual([2, 1]);
    // One second for each act, because a tick reads the seconds left from the last render. Four
    // more seconds are two more periods, which makes three refreshes.
    for (let second = 0; second < 4; second++) wait(1);
    expect(refetch).toHaveBeenCalledTimes(3);
  });

  test('waits while it is paused or out of sight, and goes on from there', () => {
    const { refetch, seconds, wait, change } = startCountdown();
    wait(1);
    change({ isPaused: true });
    wait(10);
    change({});
    expect([seconds(), refetch.mock.calls.length]).toEqual([1, 0]);

    const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
    act(() => void document.dispatchEvent(new Event('visibilitychange')));
    wait(10);
    expect(refetch).not.toHaveBeenCalled();
    visibility.mockReturnValue('visible');
    act(() => void document.dispatchEvent(new Event('visibilitychange')));
    wait(1);
    expect(refetch).toHaveBeenCalledOnce();
  });

  test('begins anew for another table', () => {
    const { seconds, wait, change } = startCountdown();
    wait(1);
    change({ resetKey: 'tab#orders' });
    expect(seconds()).toBe(2);
  });
});
