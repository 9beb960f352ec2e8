/*
 * Checks each way of answering the code dialog: what is sent to the backend, and whether the tab
 * is then told to wait. Every case runs against its own fake platform.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { createFakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { MfaModal } from './MfaModal';

const typeCode = (code: string) =>
  fireEvent.change(screen.getByLabelText('Security code'), { target: { value: code } });
/**
 * Buttons are found by their accessible name, so the close button needs its full label.
 */
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));

test.each([
  {
    answer: 'a code',
    give: () => {
      typeCode('123456');
      fireEvent.keyDown(screen.getByLabelText('Security code'), { key: 'Enter' });
    },
    sent: [{ mfa: '123456', profileName: 'dev' }],
    isLoading: true,
  },
  { answer: 'an empty code', give: () => press('Submit'), sent: [{ mfa: '', profileName: 'dev' }], isLoading: false },
  { answer: 'no code', give: () => press('Skip profile'), sent: [], isLoading: false },
  {
    answer: 'no code but the close button',
    // Closing counts as skipping: nothing is sent and the waiting ends.
    give: () => press('Close Multi-factor Authentication'),
    sent: [],
    isLoading: false,
  },
])('the tab waits for a session only when one is under way: $answer', ({ give, sent, isLoading }) => {
  const fake = createFakePlatform();
  setPlatform(fake);
  const events: unknown[] = [];
  render(
    <MfaModal
      isVisible
      profileName="dev"
      mfaDeviceArn="arn:mfa/me"
      setLoading={value => events.push(value)}
      onClose={() => events.push('closed')}
    />,
  );
  give();
  expect(fake.sentOn('MFA_CODE')).toEqual(sent);
  // One report of loading and one of closing. Their order is left open, because submitting and
  // skipping make the two calls in opposite order.
  expect(events).toHaveLength(2);
  expect(events).toContain(isLoading);
});
