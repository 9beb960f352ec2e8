/*
 * Checks the token exchange in both orders, with 50 ms of patience.
 */
import { expect, test } from 'vitest';
import { TokenDesk } from './TokenDesk';

test('brings page and socket together, whichever comes first, and only once', async () => {
  const desk = new TokenDesk<string>(50);
  desk.announce('early', 'page 1');
  expect(await desk.claim('early')).toBe('page 1');

  const waiting = desk.claim('late');
  const thief = desk.claim('late');
  desk.announce('late', 'page 2');
  expect(await Promise.all([waiting, thief])).toEqual(['page 2', undefined]);

  // Already claimed above, so this waits out the 50 ms and gets undefined.
  expect(await desk.claim('early')).toBeUndefined();
});
