/*
 * Tests the dialog from the outside: it is rendered on a fake platform, answers of the backend are
 * emitted by hand, and the code is read from the editor as the user would see it. The cases cover
 * a table that is loaded, one that fails to load and one that does not exist yet. Each test starts
 * with a new platform, so that requests, clipboard and save dialogs of an earlier one cannot
 * count.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../../test/support/fakePlatform';
import { setPlatform } from '../../../platform';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import { InfrastructureCodeModal, type InfrastructureCodeModalProps } from './InfrastructureCodeModal';

// With the module mocked, the messages can be checked as calls instead of being searched for on
// the page.
vi.mock('../../../state/Notifications');
vi.mock('../../../ui/editor/CodeEditor');

const path = 'dev#eu-west-1#Orders';
let fake: FakePlatform;
let user: UserEvent;

beforeEach(() => {
  vi.clearAllMocks();
  fake = createFakePlatform();
  setPlatform(fake);
  // Without a delay user-event does not wait for a timer between its steps.
  user = userEvent.setup({ delay: null });
});

/**
 * The source is spread last, so a test can also replace the visibility or the close handler.
 */
const open = (source: Partial<InfrastructureCodeModalProps>) =>
  render(<InfrastructureCodeModal isVisible onClose={() => {}} {...source} />);
const code = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Infrastructure code' }).value;
const press = (name: string) => user.click(screen.getByRole('button', { name }));
/**
 * The answer arrives outside any React event, so act is needed to have the new state rendered
 * before the next check.
 */
const answer = (key: string, result: object) =>
  act(async () => fake.emit('TABLE_DETAILS_RESULT', { path, key, ...result } as never));

test('the table is described anew, and only the answer to this request counts', async () => {
  open({ tablePath: path });
  expect(code()).toBe('// Loading the description of Orders...');
  await press('Copy to clipboard');
  expect(notifyError).toHaveBeenCalledWith('Nothing to copy yet', 'Nothing to copy');
  const Table = { TableName: 'Orders', KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }] };
  // An answer for the same path but with the key of someone else: the dialog must go on loading
  // and not show "Other".
  await answer('tab', { Table: { ...Table, TableName: 'Other' } });
  expect(code()).toContain('Loading');
  // The key is made while the dialog opens, so the test has to take it from the request that was
  // sent.
  const [{ key = '' } = {}] = fake.sentOn('TABLE_DETAILS_REQUEST');
  await answer(key, { Table, TimeToLiveDescription: { AttributeName: 'until' } });
  // Throws when the text is missing, so it checks the summary without an expect. No billing mode
  // and no capacity make the table an on-demand one.
  screen.getByText(/^On-demand table with 0 GSI\(s\) and 0 LSI\(s\), TTL on "until"\. Tags are not part/);
  expect(code()).toContain('timeToLiveAttribute: "until"');

  await user.click(screen.getByRole('radio', { name: /Destroy/ }));
  await user.click(screen.getByRole('checkbox', { name: 'Enable point-in-time recovery' }));
  expect(code()).toMatch(/pointInTimeRecovery: true,.*RemovalPolicy\.DESTROY/s);
  await user.selectOptions(screen.getByRole('combobox', { name: 'Target' }), 'Terraform (HCL)');
  // Terraform has no removal policy to choose, and the radio buttons belong to that choice alone.
  expect(screen.queryByRole('radio')).toBeNull();
  await press('Copy to clipboard');
  expect(await fake.clipboard.readText()).toBe(code());
  expect(notifySuccess).toHaveBeenCalledWith('Copied to clipboard!');
});

test('a table that cannot be described has no code to take away', async () => {
  open({ tablePath: path });
  await answer(fake.sentOn('TABLE_DETAILS_REQUEST')[0]!.key, { error: { message: 'Access denied' } });
  expect(screen.getByRole('alert').textContent).toContain('Access denied');
  await press('Save as...');
  expect(notifyError).toHaveBeenCalledWith('Access denied', 'Nothing to save');
  // The empty list shows that no save dialog was opened for the failed table.
  expect([code(), fake.dialogOptions]).toEqual(['', []]);
});

// The file names stand in the order in which the loop below goes through the targets. Without a
// table name the general word "table" has to carry the name.
test.each([
  { TableName: 'Orders', fileNames: ['orders-table-stack.ts', 'orders_table_stack.py', 'orders.yaml', 'orders.tf'] },
  { TableName: '', fileNames: ['table-stack.ts', 'table_stack.py', 'table.yaml', 'table.tf'] },
])('a table that is still to be created, "$TableName", is saved as $fileNames', async ({ TableName, fileNames }) => {
  open({ params: { TableName } });
  screen.getByRole('heading', { name: TableName ? 'Infrastructure code: Orders' : 'Infrastructure code' });
  for (const target of ['cdk-ts', 'cdk-python', 'cloudformation', 'terraform']) {
    await user.selectOptions(screen.getByRole('combobox', { name: 'Target' }), target);
    await press('Save as...');
  }
  expect(fake.dialogOptions.map(({ defaultPath }) => defaultPath)).toEqual(fileNames);
  // A table that is handed over as parameters must not cause a question to the backend.
  expect(fake.sent).toEqual([]);
});
