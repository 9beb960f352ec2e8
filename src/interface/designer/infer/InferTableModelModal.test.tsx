/*
 * Follows the inference of a table model through one long session: checking the input, sending the
 * request, showing progress, failing, and then succeeding twice. A fake platform records the
 * requests and plays the answers, and each answer carries a `requestId` that ties it to its
 * request. The steps build on each other, so their order matters.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { DialogHost, openDialog } from '../../state/dialogs';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { TabsContext } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { loadSavedModel, useShownModel } from '../model';
import { InferTableModelModal } from './InferTableModelModal';

// Replaces the notifications with mocks, so that the messages can be checked as calls.
vi.mock('../../state/Notifications');

const tablePath = 'dev#eu-west-1#Orders';
const file = {
  ModelName: 'Orders',
  DataModel: [
    {
      TableName: 'Orders',
      KeyAttributes: { PartitionKey: { AttributeName: 'id', AttributeType: 'S' } },
      TableData: [{ id: { S: 'a' } }],
    },
  ],
};

/**
 * Shows the name of the model in an `output` element, which lets the test tell it from the same
 * text elsewhere.
 */
function Designer() {
  return <output>{useShownModel('tab')?.model.modelName}</output>;
}

test('a model is inferred from as many items as wanted, and opens also after the dialog was closed', async () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  const user = userEvent.setup();
  const sections = [''];
  const tabs = createStore(
    (state: object, { section }: { section: string }) => {
      sections.push(section);
      return { ...state, tabs: [{ key: 'tab', activeSection: section }] };
    },
    { selectedTabKey: 'tab', tabs: [{ key: 'tab', activeSection: 'DATA' }] },
  );
  render(
    <TabsContext.storeContext value={tabs as never}>
      <Designer />
      <DialogHost />
    </TabsContext.storeContext>,
  );
  act(() => openDialog(control => <InferTableModelModal {...control} tableName="Orders" tablePath={tablePath} />));
  const field = screen.getByRole('spinbutton', { name: 'Count of items to be scanned' });
  const start = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Import table model' });
  await user.clear(field);
  expect(screen.getByText('Enter how many items to scan (a whole number of at least 1).')).toBeTruthy();
  await user.type(field, '10001{Enter}');
  expect(screen.getByText('Scan at most 10,000 items.')).toBeTruthy();
  expect(start().disabled).toBe(true);
  // Removing the last digit turns 10001 into 1000, which is within the limit. The single request
  // found below also proves that Enter sent nothing before.
  await user.type(field, '{Backspace}{Enter}');

  const [{ requestId } = { requestId: '' }] = fake.sentOn('IMPORT_TABLE_MODEL_REQUEST');
  expect(fake.sentOn('IMPORT_TABLE_MODEL_REQUEST')).toEqual([{ tablePath, limit: 1000, requestId }]);
  // Even at 100 percent the bar stays at 99, as the response is still to come.
  act(() => fake.emit('IMPORT_TABLE_MODEL_PROGRESS', { requestId, message: 'Scanning', percent: 100 }));
  expect(screen.getByRole('progressbar').getAttribute('aria-valuenow')).toBe('99');
  expect(screen.getByText('Scanning')).toBeTruthy();
  // An answer to another request must not end this one, so the error after it is still reported.
  act(() => fake.emit('IMPORT_TABLE_MODEL_RESPONSE', { requestId: 'older', model: '{}' }));
  act(() => fake.emit('IMPORT_TABLE_MODEL_RESPONSE', { requestId, error: { code: 'X', message: 'No access' } }));
  expect(vi.mocked(notifyError).mock.calls).toEqual([['No access']]);

  // The first round closes the dialog before the answer arrives, the second leaves it open.
  for (const times of [1, 2]) {
    await user.click(start());
    // Earlier requests stay in the record, so the newest one is taken.
    const request = fake.sentOn('IMPORT_TABLE_MODEL_REQUEST').at(-1)!;
    if (times === 1) await user.keyboard('{Escape}');
    act(() => fake.emit('IMPORT_TABLE_MODEL_RESPONSE', { requestId: request.requestId, model: JSON.stringify(file) }));
    if (times === 1) {
      act(() => openDialog(control => <InferTableModelModal {...control} tableName="Orders" tablePath={tablePath} />));
    }
  }
  // Holds when the dialog is gone, as the chain then gives `undefined`, and also when it remains
  // inside an inert element.
  expect(screen.queryByRole('dialog')?.closest('[inert]')).not.toBeNull();
  expect(notifySuccess).toHaveBeenCalledWith('Table model inferred from 1 items.');
  expect(screen.getByText('Orders').tagName).toBe('OUTPUT');
  expect(loadSavedModel('Orders')?.model.data).toHaveLength(1);
  // The second time, the designer was there already.
  expect(sections).toEqual(['', 'DESIGNER']);
});
