/*
 * Joins both lists and compares their count with and without repeats, so a repeat within either
 * list fails too.
 */
import { expect, test } from 'vitest';
import { BACKGROUND_EVENT_CHANNELS, DESKTOP_SERVICE_CHANNELS } from './channels';

test('no channel that a browser session shares with the main process is listed twice', () => {
  const shared: string[] = [...BACKGROUND_EVENT_CHANNELS, ...DESKTOP_SERVICE_CHANNELS];
  expect(new Set(shared).size).toBe(shared.length);
});
