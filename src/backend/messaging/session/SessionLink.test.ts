/*
 * Follows the count of unacknowledged bytes in SessionLink through 7, 14 and 29 MiB of page data:
 * first there is room, then the sender has to wait, and at last a further page is refused.
 */
import { expect, test } from 'vitest';
import type { FetchDataResult } from '../../../shared/protocol/tables';
import { SessionLink } from './SessionLink';

const page = (megabytes: number) => ({ data: 'x'.repeat(megabytes * 2 ** 20) }) as unknown as FetchDataResult;

test('whoever sends page after page waits for a slow browser, and others are told that it cannot keep up', async () => {
  const posted: unknown[] = [];
  const link = new SessionLink({ postMessage: message => posted.push(message) });
  link.sendWorkerEvent('FETCH_DATA_RESULT', page(7));
  await link.sendWorkerEvent.hasRoom?.();
  link.sendWorkerEvent('FETCH_DATA_RESULT', page(7));
  let hasRoom = false;
  const waiting = link.sendWorkerEvent.hasRoom?.().then(() => {
    hasRoom = true;
  });
  link.sendWorkerEvent('FETCH_DATA_RESULT', page(15));
  // Would bring the total to 36 MiB. The refused frame is neither posted nor counted.
  expect(() => link.sendWorkerEvent('FETCH_DATA_RESULT', page(7))).toThrow('Browser cannot keep up with results.');
  link.sendWorkerEvent('PROFILE_LOADED', 'small ones always arrive');
  // Lets the callback run if hasRoom had resolved too early.
  await Promise.resolve();
  expect([posted.length, hasRoom]).toEqual([4, false]);
  // More than the 29 MiB of page data; the count stops at 0 and the waiting sender resumes.
  link.acknowledge(30 * 2 ** 20);
  await waiting;
  expect(hasRoom).toBe(true);
});
