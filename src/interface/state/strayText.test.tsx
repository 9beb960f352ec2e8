/*
 * Mounts a small page with the window-wide hook and checks which pastes and middle clicks count as
 * stray. Each case focuses an element first, because the outcome depends on where the keyboard is.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { notifyWarning } from './Notifications';
import { useStrayText } from './strayText';

vi.mock('./Notifications');

beforeEach(() => vi.clearAllMocks());

/**
 * The second button takes the paste itself: its handler has prevented the default before the
 * hook's listener on the document looks, so no notice follows.
 */
function Page() {
  useStrayText();
  return (
    <>
      <button type="button">Open</button>
      <button type="button" onPaste={event => event.preventDefault()}>
        Take
      </button>
      <input />
    </>
  );
}

test.each([
  { place: 'beside the fields', find: () => screen.getByText('Open'), notices: 1 },
  { place: 'where it is taken', find: () => screen.getByText('Take'), notices: 0 },
  { place: 'in a field', find: () => screen.getByRole('textbox'), notices: 0 },
])('a text pasted $place is told $notices times', async ({ find, notices }) => {
  const user = userEvent.setup();
  render(<Page />);
  find().focus();
  await user.paste('Oak Lane 3');
  expect(notifyWarning).toHaveBeenCalledTimes(notices);
});

test.each([
  { place: 'beside the fields', find: () => screen.getByText('Open'), isPasted: false },
  { place: 'in a field', find: () => screen.getByRole('textbox'), isPasted: true },
])('the middle button pastes $place: $isPasted', ({ find, isPasted }) => {
  render(<Page />);
  find().focus();
  // fireEvent returns false once a listener has called preventDefault, so true means the browser
  // may still paste.
  expect(fireEvent.mouseUp(find(), { button: 1 })).toBe(isPasted);
});
