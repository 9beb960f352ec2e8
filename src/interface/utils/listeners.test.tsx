/*
 * Tests two hooks that listen on behalf of a component: one to messages of the platform, one to
 * clicks outside a popover. Both are checked for what they must ignore as well as for what they
 * report.
 */
import { act, render, renderHook, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../test/support/fakePlatform';
import { setPlatform } from '../platform';
import { useIpcListener } from './useIpcListener';
import { useOutsideClickClose } from './useOutsideClickClose';

test('a message reaches the handler of the latest drawing, as long as the component is shown', () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  const heard = vi.fn();
  const { rerender, unmount } = renderHook(name => useIpcListener('PROFILE_LOADED', profile => heard(name, profile)), {
    initialProps: 'first',
  });
  // The second drawing passes a new closure, and "dev" must reach that one, not the first.
  rerender('second');
  fake.emit('PROFILE_LOADED', 'dev');
  unmount();
  fake.emit('PROFILE_LOADED', 'prod');
  expect(heard.mock.calls).toEqual([['second', 'dev']]);
});

test('a popover closes on a click outside it and by its own button', () => {
  const onClose = vi.fn();
  render(<ColumnChooser onClose={onClose} />);
  const click = (text: string) => act(() => screen.getByText(text).click());

  // None of these three may call `onClose`: the popover is still closed, then its button opens it,
  // then the click lands inside it.
  click('Elsewhere');
  click('Columns');
  click('Choices');
  expect(onClose).not.toHaveBeenCalled();
  click('Elsewhere');
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(screen.queryByText('Choices')).toBeNull();
  click('Columns');
  // If this click also counted as one outside, the hook would close the popover and the button's
  // toggle could open it again; `btnRef` tells the hook which button to leave out.
  click('Columns');
  expect(screen.queryByText('Choices')).toBeNull();
});

function ColumnChooser({ onClose }: { onClose: () => void }) {
  const [isOpen, setOpen] = useState(false);
  const { ref, btnRef } = useOutsideClickClose(() => {
    onClose();
    setOpen(false);
  });
  return (
    <>
      <button type="button" ref={btnRef} onClick={() => setOpen(!isOpen)}>
        Columns
      </button>
      {isOpen && <div ref={ref}>Choices</div>}
      <p>Elsewhere</p>
    </>
  );
}
