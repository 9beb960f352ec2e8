/*
 * Drives the whole operation screen as a user would and checks what it generates and sends. `open`
 * renders it for a table with the given key names, and the small helpers find fields by their
 * accessible names. A fake platform answers the requests and records them. Generated code is
 * mostly read back with `readOperation`, so the tests compare request parameters and not the
 * layout of the code.
 */
import { render, screen } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../../test/support/fakePlatform';
import { readOperation } from '../../../../backend/tables/operations/readOperation';
import type { KeySchemaElement } from '../../../../shared/protocol/tables';
import { setPlatform } from '../../../platform';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import { createTab, TabsContext } from '../../../state/tabs';
import { createStore } from '../../../utils/createStore';
import { OperationBuilder } from './OperationBuilder';

// The assertions need `notifyError` and `notifySuccess` as spies, and the editor as a plain
// textbox whose value can be read and typed into.
vi.mock('../../../state/Notifications');
vi.mock('../../../ui/editor/CodeEditor');

let fake: FakePlatform;
let user: UserEvent;

beforeEach(({ task }) => {
  // What is filled in outlives an unmount and is found again by tab key and table. A key per test
  // keeps one test's input out of the next, while two calls of `open` in the same test share it.
  tabKey = task.id;
  vi.clearAllMocks();
  fake = createFakePlatform();
  setPlatform(fake);
  user = userEvent.setup({ delay: null });
});

let tabKey = 'tab';

/**
 * The first name becomes the partition key, the second the sort key. No attribute definitions are
 * given, so the key types are undefined and keys are taken as plain text.
 */
function open(...keyNames: string[]) {
  const KeySchema = keyNames.map(
    (AttributeName, index): KeySchemaElement => ({ AttributeName, KeyType: index === 0 ? 'HASH' : 'RANGE' }),
  );
  const schema = { TableName: 'Notes', KeySchema, AttributeDefinitions: [] };
  const tab = { ...createTab({ profileName: 'dev' }), key: tabKey, tablePath: 'dev#eu-west-1#Notes', schema };
  const profiles = [{ name: 'dev', endpointUrl: 'http://db:8000' }];
  return render(
    <TabsContext.storeContext value={createStore((state: object) => state, { tabs: [tab], profiles }) as never}>
      <OperationBuilder tab={tab} />
    </TabsContext.storeContext>,
  );
}

const field = (name: string | RegExp) => screen.getByRole<HTMLInputElement>('textbox', { name });
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const alert = () => screen.queryByRole('alert')?.textContent;
const code = () => field('Generated code').value;
/**
 * Finds the option by the label the user sees, as its value may differ: "Delete Operation" has the
 * value `delete`.
 */
async function choose(list: string, label: string): Promise<void> {
  const select = screen.getByRole<HTMLSelectElement>('combobox', { name: list });
  await user.selectOptions(select, [...select.options].find(option => option.text === label)!);
}

// Follows one update entry through its clauses and value types, then adds a condition. Each step
// builds on the form as the step before left it, so the order matters.
test('what is chosen in the form is what the request does', async () => {
  open('pk', 'sk');
  // An untouched form can't be run, but it doesn't complain yet either.
  expect([alert(), screen.queryByText('Required'), button('Run').disabled]).toEqual([undefined, null, true]);
  await user.type(field('Partition Key (pk)'), 'a');
  expect([alert(), button('Run').disabled]).toEqual(['Add at least one update expression.', true]);
  // The first "Add" belongs to the update list, the second to the conditions.
  await user.click(screen.getAllByRole('button', { name: 'Add' })[0]!);
  await user.type(field('Path'), 'sk');
  expect(screen.getAllByText(/^Required|^Cannot/).map(({ textContent }) => textContent)).toEqual([
    'Required, Cannot update sort key',
  ]);
  await user.clear(field('Path'));
  await user.type(field('Path'), 'count');

  const { updateExpression, value } = { updateExpression: 'SET #count = :set_count', value: ':set_count' };
  // A function, because the code has to be read anew after each change of the form.
  const params = () => readOperation(code()).params;
  expect(params()).toMatchObject({ UpdateExpression: updateExpression, ExpressionAttributeValues: { [value]: '' } });
  await user.click(field('String'));
  // The line break has to survive being written into a string literal and read back.
  await user.paste('a\nb');
  expect(params()).toMatchObject({ ExpressionAttributeValues: { [value]: 'a\nb' } });
  await choose('Set Value', 'Number');
  // A number still to be typed is undefined, not an empty text, and so is reported.
  expect(alert()).toBe('Update expression #1 has no value.');
  await user.type(field('Number'), '5{Tab}');
  expect(params()).toMatchObject({ ExpressionAttributeValues: { [value]: 5 } });
  await choose('SET operation type', 'Subtract Operation');
  // The choice sets only the sign at first; that is enough for a calculated value, whose number is
  // then missed.
  expect(alert()).toBe('Update expression #1 has no number.');
  await user.type(field('Number'), '2{Tab}');
  expect(params()).toMatchObject({ UpdateExpression: 'SET #count = #count - :set_count_dec' });
  await choose('Update expression', 'REMOVE');
  expect(params()).toMatchObject({ UpdateExpression: 'REMOVE #count' });
  await choose('Update expression', 'DELETE');
  // With DELETE the entry has a list of elements, whose own "Add" now comes first.
  await user.click(screen.getAllByRole('button', { name: 'Add' })[0]!);
  await user.type(field('Element'), 'red');
  expect(params()).toMatchObject({ ExpressionAttributeValues: { ':del_count': { $set: ['red'] } } });
  // This takes the list of elements away again, so that the second "Add" is once more that of the
  // conditions.
  await choose('Update expression', 'REMOVE');

  await user.click(screen.getAllByRole('button', { name: 'Add' })[1]!);
  await choose('Condition', 'attribute_type');
  await user.type(field('Attribute'), 'count');
  // The name ends in the index of the condition, 0 for the first one.
  expect(params()).toMatchObject({ ConditionExpression: 'attribute_type(#count, :cond_count_0)' });
});

// Unmounting stands for the switch to another table; the second `open` has the same tab key, path
// and key names.
test('what was filled in is there again after another table was shown', async () => {
  const { unmount } = open('pk');
  await user.type(field('Partition Key (pk)'), 'a');
  await choose('Operation type', 'Delete Operation');
  unmount();
  open('pk');
  expect(field('Partition Key (pk)').value).toBe('a');
  expect(screen.getByRole('combobox', { name: 'Operation type' })).toHaveProperty('value', 'delete');
  expect(button('Run').disabled).toBe(false);
});

// The endpoint comes from the profile in the store, and both languages have to name it.
test('the code is for the database of the profile, wherever that is', async () => {
  open('pk');
  expect(code()).toContain('endpoint: "http://db:8000"');
  await user.click(screen.getByRole('radio', { name: 'Python (boto3)' }));
  expect(code()).toContain('endpoint_url="http://db:8000"');
});

test('another operation keeps what was typed', async () => {
  open('pk');
  await user.type(field('Partition Key (pk)'), 'a');
  await choose('Operation type', 'Put Operation');
  // The proposed item has the key attribute left empty; the `a` typed above is not copied into it.
  expect(JSON.parse(field('Item (JSON)').value)).toEqual({ pk: '', attribute: 'value' });
  await user.clear(field('Item (JSON)'));
  // user-event reads `{{` as one typed brace, so the text is `{` here and the valid `{}` after the
  // next one is typed.
  await user.type(field('Item (JSON)'), '{{');
  expect(screen.getAllByText(/^Item is not valid JSON: /)).toHaveLength(2);
  await user.type(field('Item (JSON)'), '}');
  await choose('Operation type', 'Delete Operation');
  expect(readOperation(code()).params).toMatchObject({ Key: { pk: 'a' }, ReturnValues: 'NONE' });
  await choose('Operation type', 'Put Operation');
  expect(field('Item (JSON)').value).toBe('{}');
});

test('the user sees Python, and JavaScript is sent; what comes back stays until it is cleared', async () => {
  fake.onInvoke('EXECUTE_OPERATION', () => ({ error: { message: 'No such table' }, params: { TableName: 'Notes' } }));
  open('pk');
  await choose('Operation type', 'Delete Operation');
  await user.type(field('Partition Key (pk)'), 'a');
  await user.click(screen.getByRole('radio', { name: 'Python (boto3)' }));
  expect(code()).toContain('table.delete_item(**params)');
  await user.click(button('Run'));
  const [request] = fake.sentOn('EXECUTE_OPERATION');
  expect(request).toMatchObject({ profileName: 'dev', region: 'eu-west-1', operationType: 'delete' });
  // `readOperation` gets the code that was sent, not the Python in the editor.
  expect(readOperation(request!.code).params).toMatchObject({ Key: { pk: 'a' } });
  expect(notifyError).toHaveBeenCalledWith({ message: 'No such table' }, 'Operation failed', expect.any(Function));
  // A failed run shows its parameters too, not just the message.
  expect(screen.getByRole('region', { name: 'Operation failed' }).textContent).toContain('"TableName": "Notes"');
  await user.click(button('Clear'));
  expect(screen.queryByRole('region')).toBeNull();

  // Nobody knows whether the item is still there.
  fake.onInvoke('EXECUTE_OPERATION', () => ({ error: { message: 'The line broke off', outcome: 'unknown' } }));
  await user.click(button('Run'));
  expect(screen.getByRole('region', { name: 'Operation got no answer' })).toBeTruthy();
  // Nothing was changed since this run. Another operation changes the input, and only then does
  // the note appear.
  expect(screen.queryByText(/^This came of the last run/)).toBeNull();
  await choose('Operation type', 'Put Operation');
  expect(screen.getByText(/^This came of the last run/)).toBeTruthy();
});

test('a transaction is sent with the name of its table, once it is right', async () => {
  fake.onInvoke('EXECUTE_TRANSACTION', () => ({ result: {} }));
  open('pk');
  await choose('Operation type', 'Get Transaction');
  await user.clear(field('Transaction actions'));
  // An empty text is not valid JSON, so no action is counted and a hint takes the place of the
  // code.
  expect(screen.getByRole('status').textContent).toMatch(/^0 \/ 100 actions: Invalid JSON: /);
  expect([button('Run').disabled, code().split('\n')[0]]).toEqual([
    true,
    '// Fix the transaction input before generating code.',
  ]);
  await user.click(field('Transaction actions'));
  // Pasted, since user-event would take the brackets and braces for key names. The number is
  // beyond 9007199254740991, the largest integer that JavaScript holds exactly, so it has to
  // arrive as text in `$number`.
  await user.paste('[{ "Get": { "Key": { "pk": 12345678901234567890 } } }]');
  await user.click(button('Run'));
  const Key = { pk: { $number: '12345678901234567890' } };
  // The table name was not typed; it is added to the action before sending.
  expect(fake.sentOn('EXECUTE_TRANSACTION')).toEqual([
    {
      tablePath: 'dev#eu-west-1#Notes',
      transactionType: 'transactGet',
      transactItems: [{ Get: { Key, TableName: 'Notes' } }],
    },
  ]);
  expect(notifySuccess).toHaveBeenCalledWith('Transaction succeeded!');
});
