import { expect, test } from 'vitest';
import { createSingleFlight } from './singleFlight';

test('callers share a running task, and the next one starts it again, also after a failure', async () => {
  const singleFlight = createSingleFlight();
  let runs = 0;
  const task = async () => {
    runs += 1;
    if (runs === 1) throw new Error('first');
    return runs;
  };
  const first = [singleFlight('a', task), singleFlight('a', task)];
  expect(await Promise.allSettled(first)).toMatchObject([{ status: 'rejected' }, { status: 'rejected' }]);
  expect(await Promise.all([singleFlight('a', task), singleFlight('a', task), singleFlight('b', task)])).toEqual([
    2, 2, 3,
  ]);
});
