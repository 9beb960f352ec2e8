/*
 * Mounts the hook on a fake platform and emits messages to see which handler hears them. The
 * second drawing must replace the first handler, and unmounting must end the listening, so 'prod'
 * is never heard.
 */
import { renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../test/support/fakePlatform';
import { setPlatform } from '../platform';
import { useIpcListener } from './useIpcListener';

test('a message reaches the handler of the latest drawing, as long as the component is shown', () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  const heard = vi.fn();
  const { rerender, unmount } = renderHook(name => useIpcListener('PROFILE_LOADED', profile => heard(name, profile)), {
    initialProps: 'first',
  });
  rerender('second');
  fake.emit('PROFILE_LOADED', 'dev');
  unmount();
  fake.emit('PROFILE_LOADED', 'prod');
  expect(heard.mock.calls).toEqual([['second', 'dev']]);
});
