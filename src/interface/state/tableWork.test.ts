/*
 * Runs table work against a fake platform. The page must be held while the work runs and released
 * even when it fails, and a warning is due only for work this page did not begin.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../test/support/fakePlatform';
import { setPlatform } from '../platform';
import { hasUnsavedChanges } from '../utils/reloadPage';
import { notifyWarning } from './Notifications';
import { doTableWork, notifyLeftWork } from './tableWork';

vi.mock('./Notifications');

let fake: FakePlatform;

beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
});

test('a page keeps the user while it works on a table, and tells only of work that another page has left', async () => {
  const tablePath = 'dev#eu-west-1#people';
  const work = doTableWork('statements', tablePath, async () => {
    expect(hasUnsavedChanges()).toBe(true);
    throw new Error('No luck');
  });
  await expect(work).rejects.toThrow('No luck');
  expect(hasUnsavedChanges()).toBe(false);
  // The first message announces this page's own work. Its id is remembered even after the end, so
  // notifyLeftWork returns early.
  const [own] = fake.sentOn('TABLE_WORK');
  notifyLeftWork(own!);
  expect(notifyWarning).not.toHaveBeenCalled();

  const left = { id: 'left', kind: 'copy', tablePath } as const;
  notifyLeftWork(left);
  expect(notifyWarning).toHaveBeenCalledWith(expect.stringContaining('a copy into people.'));
  // Telling of left work also reports it as over, under the same id.
  expect(fake.sentOn('TABLE_WORK').at(-1)).toEqual({ ...left, isOver: true });
});
