/*
 * Tests how failures are described and what the details dialog makes of them. The table feeds
 * describeError directly, while the other two tests draw the dialog on a fake platform. They
 * follow one failure through its views, the clipboard and a change of data, and then check the
 * drawing of a conflict.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../../../test/support/fakePlatform';
import type { ConditionalConflict } from '../../../../shared/protocol/operationErrors';
import { setPlatform } from '../../../platform';
import { describeError } from './describeError';
import { ErrorDetailsModal } from './ErrorDetailsModal';

// A plain text area stands in for the editor under the same label, so that a test can read the
// diagnostics from its value.
vi.mock('../../../ui/editor/CodeEditor', () => ({
  CodeEditor: ({ value }: { value: string }) => <textarea aria-label="Diagnostics" readOnly value={value} />,
}));

const shown = () => JSON.parse(screen.getByLabelText<HTMLTextAreaElement>('Diagnostics').value);

// Facts beside an error in text form are kept, except the stack. An error with only a code uses it
// as its message too, and a record with just a name and unknown members comes back whole.
test.each([
  [
    { error: 'Refused', code: 'X', stack: 's' },
    { message: 'Refused', code: 'X' },
  ],
  ['Refused', { message: 'Refused' }],
  [undefined, { message: 'Unknown error' }],
  [{ error: 42 }, { message: '42' }],
  [
    { error: { code: 'X' }, requestId: 'r' },
    { code: 'X', message: 'X', requestId: 'r' },
  ],
  [
    { name: 'Odd', detail: 1 },
    { name: 'Odd', detail: 1 },
  ],
])('%j is described as %j', (data, expected) => expect(describeError(data)).toEqual(expected));

test('the details show the error, its request without secrets, and what was copied', async () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  const error = { code: 'ValidationException', statusCode: 400, message: 'Bad' };
  const params = { TableName: 'orders', password: 'hunter2' };
  const { rerender } = render(<ErrorDetailsModal isVisible onClose={() => {}} data={{ error }} params={params} />);
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual([
    'ValidationException',
    'HTTP 400',
  ]);
  fireEvent.click(screen.getByRole('radio', { name: 'Params' }));
  expect(shown()).toEqual({ TableName: 'orders', password: '[redacted]' });
  // Copying ends in a promise that updates the button, so act is awaited to let both finish before
  // the clipboard is read.
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Copy diagnostics' })));
  expect(JSON.parse(await fake.clipboard.readText())).toEqual(shown());

  // New data drops the chosen "Params" view and the "Copied" label, although the component stays
  // mounted.
  rerender(<ErrorDetailsModal isVisible onClose={() => {}} data="Another" />);
  expect(shown()).toEqual({ message: 'Another' });
  expect(screen.getByRole('button', { name: 'Copy diagnostics' })).toBeTruthy();
});

test('a failed condition shows what was stored against what was tried', () => {
  setPlatform(createFakePlatform());
  // The reason has no code, which must read "None", and the diff is marked as truncated, which
  // must put a plus on every count.
  const conditionalConflict: ConditionalConflict = {
    type: 'transaction-canceled',
    reasons: [{ operationIndex: 1, operationType: 'PUT', itemReturned: true }],
    conflicts: [
      {
        operationType: 'PUT',
        operationIndex: 1,
        serverItem: { total: 5 },
        attempted: { total: 7 },
        diff: [{ path: '$.total', type: 'changed', serverValue: 5, attemptedValue: 7 }],
        diffTruncated: true,
        itemUnavailable: false,
      },
    ],
  };
  render(<ErrorDetailsModal isVisible onClose={() => {}} data={{ message: 'Failed', conditionalConflict }} />);
  const dialog = within(screen.getByRole('dialog', { name: 'Conditional write conflict' }));
  // The texts are matched whole and must occur exactly once, so "#2" finds the row of the reason
  // and not the heading "Action #2: PUT".
  for (const text of ['1+ changed', '0+ added', '#2', 'None', 'Action #2: PUT', '$.total', 'CHANGED']) {
    expect(dialog.getByText(text)).toBeTruthy();
  }
});
