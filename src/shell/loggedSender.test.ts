/*
 * Checks what the logged sender passes to a page and what it writes to the log, with a fake page
 * and spies on the real logger. One sender serves all tests, so its window is closed and opened
 * through a shared flag.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { logger } from '../backend/logging/logger';
import type { ShellPage } from './desktop/types';
import { createLoggedSender } from './loggedSender';

const page = { send: vi.fn() };
let isDestroyed = false;
/**
 * The flag is read anew at each send, so a test can change it after the sender was made.
 */
const send = createLoggedSender({ page: page as unknown as ShellPage, isDestroyed: () => isDestroyed });
const info = vi.spyOn(logger, 'info');
const error = vi.spyOn(logger, 'error');

beforeEach(() => {
  isDestroyed = false;
  vi.clearAllMocks();
  // Clearing forgets only the calls; the reset also removes an implementation that throws, which
  // would otherwise last into the next test.
  page.send.mockReset();
});

test('an event is logged without its secrets, unless it is one of many', () => {
  // The bigint is there because plain JSON.stringify throws on one; the log shows it as text.
  send('PROFILE_LOADED', { profile: { sessionToken: 'SECRET', size: 5n } } as never);
  expect(info).toHaveBeenCalledWith('[Sending] PROFILE_LOADED', expect.stringContaining('"size": "5"'));
  expect(JSON.stringify(info.mock.calls)).not.toContain('SECRET');
  send('FETCH_DATA_RESULT', {} as never);
  // Still the one call from before, although both events reached the page.
  expect(info).toHaveBeenCalledOnce();
  expect(page.send).toHaveBeenCalledTimes(2);
});

test.each([
  'ITEM_OPERATION_RESULT',
  'ITEM_OPERATION_RESULTS',
  'FETCH_DATA_ERROR',
  'SAVE_ITEM',
  'FETCH_DATA_RESULT',
] as const)('the items in %s stay out of the log, also when it cannot be sent', channel => {
  page.send.mockImplementation(() => {
    throw new Error('gone');
  });
  send(channel, { item: { name: 'Ada Lovelace' } } as never);
  // The failure is logged even for FETCH_DATA_RESULT, whose successful sends are not.
  expect(error).toHaveBeenCalledOnce();
  expect(JSON.stringify([info.mock.calls, error.mock.calls])).not.toContain('Ada');
});

test('an event arrives although it cannot be logged, and a failure to send stays here', () => {
  // An object that contains itself cannot be written as JSON.
  const circular: Record<string, unknown> = {};
  circular.self = circular;
  page.send.mockImplementation(() => {
    throw new Error('not data');
  });
  send('PROFILE_LOADED', circular as never);
  expect(page.send).toHaveBeenCalledWith('PROFILE_LOADED', circular);
  expect(error.mock.calls[0]?.slice(0, 2)).toEqual(['Sending to PROFILE_LOADED failed', new Error('not data')]);
});

test('a closed window gets nothing', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  isDestroyed = true;
  send('PROFILE_LOADED', 'dev');
  expect(page.send).not.toHaveBeenCalled();
});
