/*
 * Drives the whole create form, both plain and as an import from S3, against a fake platform. User
 * events fill the form, the tests answer its requests by emitting on the fake's channels, and
 * results are read from the page, the sent requests and the dispatched actions. The store only
 * records actions, so no tab really opens. A submission without its final event can outlive its
 * form and block the next one, so a test that starts one also ends it.
 */
import { act, render, screen, within } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { Events } from '../../../shared/protocol/channels';
import type { PayloadArguments } from '../../../shared/protocol/messaging';
import type { S3ConversionSummary } from '../../../shared/protocol/transfer';
import { setPlatform } from '../../platform';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { createTab, type TabRecord, type TabsAction, TabsContext } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { CreateTableForm, type CreateTableFormProps } from './CreateTableForm';

vi.mock('../../state/Notifications');
// shownParams needs the mocked editor, which shows its value in a text box.
vi.mock('../../ui/editor/CodeEditor');

let tab: TabRecord;
let fake: FakePlatform;
let user: UserEvent;
let dispatched: TabsAction[];
let selectedTabKey: string;

beforeEach(() => {
  // Forgets the calls of earlier tests, so that the check on notifyError in the last test counts
  // its own only.
  vi.clearAllMocks();
  fake = createFakePlatform();
  setPlatform(fake);
  tab = createTab({ profileName: 'dev' });
  user = userEvent.setup({ delay: null });
  dispatched = [];
  selectedTabKey = tab.key;
});

function open(props: Partial<CreateTableFormProps> = {}) {
  // Reads selectedTabKey at each call, so a test can select another tab after rendering. With no
  // profiles there is no region to take from them, and the requests below go to us-east-1.
  const getState = () => ({ tabs: [tab], selectedTabKey, profiles: [] });
  const store = {
    ...createStore((state: object) => state, {}),
    getState,
    dispatch: (a: TabsAction) => dispatched.push(a),
  };
  return render(
    <TabsContext.storeContext value={store as never}>
      <CreateTableForm tab={tab} {...props} />
    </TabsContext.storeContext>,
  );
}

const field = (name: string) => screen.getByRole<HTMLInputElement>('textbox', { name });
const press = (name: string) => user.click(screen.getByRole('button', { name }));
const shownParams = () => JSON.parse(field('CreateTable parameters').value);
/**
 * Gives undefined when there is no alert. queryByRole throws when it finds two, so a check through
 * this also shows that there is just one.
 */
const alert = () => screen.queryByRole('alert')?.textContent;
/**
 * The async act lets the form handle the event and render before the test goes on.
 */
const tell = <C extends keyof Events>(channel: C, ...payload: PayloadArguments<Events[C]>) =>
  act(async () => fake.emit(channel, ...payload));

async function fill(name: string, text: string): Promise<void> {
  await user.clear(field(name));
  // user.type reads { and [ as the start of key names, so they cannot be passed as plain text. An
  // empty text just clears the field.
  if (text) await user.type(field(name), text);
}

test('an attribute has one type and one definition, wherever it is a key', async () => {
  open({
    initialData: {
      keyType: 'Composite',
      keySchema: [
        { AttributeName: 'pk', KeyType: 'HASH' },
        { AttributeName: 'sk', KeyType: 'RANGE' },
      ],
      attributeDefinitions: [{ AttributeName: 'sk', AttributeType: 'N' }],
      gsis: [
        {
          id: 'designer-gsi-inverted',
          IndexName: 'inverted',
          KeySchema: [
            { AttributeName: 'sk', KeyType: 'HASH' },
            { AttributeName: 'pk', KeyType: 'RANGE' },
          ],
          Projection: { ProjectionType: 'INCLUDE', NonKeyAttributes: ['a'] },
        },
      ],
    },
  });
  const index = within(screen.getByRole('group', { name: 'Index 1' }));
  // This sort key is pk, which is also the partition key of the table, so the choice must reach
  // the one definition that both share.
  await user.selectOptions(index.getByRole('combobox', { name: 'Sort key type' }), 'Binary');
  expect(shownParams().AttributeDefinitions).toEqual([
    { AttributeName: 'pk', AttributeType: 'B' },
    { AttributeName: 'sk', AttributeType: 'N' },
  ]);
  // The hidden sort key comes back as it was; the index still uses it.
  await user.click(screen.getByRole('radio', { name: 'Simple' }));
  // Only the table's own key schema gets shorter; sk remains the partition key of the index.
  expect(shownParams().KeySchema).toHaveLength(1);
  await user.clear(index.getByRole('textbox', { name: 'Sort key' }));
  await user.selectOptions(index.getByRole('combobox', { name: 'Projection' }), 'ALL');
  // NonKeyAttributes belongs to INCLUDE and must be gone with ALL, as must the cleared sort key.
  expect(shownParams().GlobalSecondaryIndexes).toEqual([
    {
      IndexName: 'inverted',
      KeySchema: [{ AttributeName: 'sk', KeyType: 'HASH' }],
      Projection: { ProjectionType: 'ALL' },
    },
  ]);
  // The button is named after the index's id, not its IndexName.
  await press('Remove global secondary index designer-gsi-inverted');
  // The table is still Simple and the index is gone, so no key uses sk and its definition goes
  // too.
  expect(shownParams().AttributeDefinitions).toEqual([{ AttributeName: 'pk', AttributeType: 'B' }]);
});

test('what is missing is said before anything is sent', async () => {
  open();
  await user.click(screen.getByRole('radio', { name: 'Provisioned' }));
  // Four characters with the spaces but two without, so the message shows that the trimmed name is
  // measured.
  await fill('Table name', ' ab ');
  await press('Create Table');
  expect(alert()).toBe('Enter a table name of at least 3 characters.');
  await fill('Table name', 'abc');
  await fill('Read capacity units', '');
  await press('Create Table');
  expect(alert()).toBe('Provisioned tables need positive read and write capacity units.');
  await fill('Read capacity units', '1 unit');
  await press('+ Add Global Secondary Index');
  await press('Create Table');
  // "1 unit" no longer brings up the capacity message, so the next problem is the new index, which
  // has no partition key yet.
  expect(alert()).toBe('Index gsi_0 needs a partition key.');
  expect(fake.sentOn('CREATE_TABLE_REQUEST')).toEqual([]);
});

test('a table is created to its end when its form is gone, and no other takes it for its own', async () => {
  const first = open();
  await fill('Table name', 'first');
  await press('Create Table');
  // The table path joins profile, region and table name with #.
  expect(fake.sentOn('CREATE_TABLE_REQUEST')).toMatchObject([
    { profile: 'dev', region: 'us-east-1', tablePath: 'dev#us-east-1#first', params: { TableName: 'first' } },
  ]);
  await tell('CREATE_TABLE_PROGRESS');
  expect(screen.getByRole('status').textContent).toBe('Waiting to be active...');
  // From here on the request has no form, but it is still waiting for its end.
  first.unmount();

  const second = open();
  await fill('Table name', 'second');
  await press('Create Table');
  expect(alert()).toMatch(/^The table "first" is still being created\./);
  // Names a table that neither form asked for, so it must not count as the end of the first one.
  await tell('CREATE_TABLE_SUCCESS', { TableDescription: { TableName: 'earlier' } as never });
  expect(dispatched).toEqual([]);
  // A success without a name does count for the pending table. Its form is gone, so the table is
  // added but no tab is opened for it.
  await tell('CREATE_TABLE_SUCCESS', {});
  expect(dispatched).toEqual([{ type: 'ADD_TABLE', tablePath: 'dev#us-east-1#first' }]);

  await press('Create Table');
  // An error ends the submission as well, so the same name can be sent again at once.
  await tell('CREATE_TABLE_ERROR', 'Table already exists: second');
  expect(alert()).toBe('Table already exists: second');
  await press('Create Table');
  await tell('CREATE_TABLE_SUCCESS', {});
  expect(dispatched.at(-1)).toEqual({ type: 'NEW_TAB', tablePath: 'dev#us-east-1#second', profileName: 'dev' });
  second.unmount();
  open();
  // Unmounting alone keeps a draft; it is the success that empties the form.
  expect(field('Table name').value).toBe('');
});

/**
 * Describes one plain object with one item, converted without failures. A test overrides just the
 * fields that matter to it.
 */
function summaryOf(changes: Partial<S3ConversionSummary>): S3ConversionSummary {
  return {
    requestId: '',
    dryRun: false,
    bucket: 'lake',
    prefix: 'in/',
    convertedPrefix: 'in-converted/',
    detectedFormat: 'plain',
    objects: [{ key: 'in/a.json', size: 9, format: 'plain', items: 1, failed: 0, convertedKey: 'in-converted/a.json' }],
    truncated: false,
    itemsInspected: 1,
    itemsConverted: 1,
    itemsFailed: 0,
    problems: [],
    ...changes,
  };
}

const importButton = 'Create Table and Import data from S3';

test('objects that were not wholly converted are not imported', async () => {
  let outcome: Partial<S3ConversionSummary> = {};
  let problem: Partial<S3ConversionSummary> = { error: '1 object(s) could not be read: in/b.json' };
  // Reads both variables at each call, so reassigning them changes the next answer. A check, which
  // is a dry run, gets problem; a real conversion gets outcome.
  fake.onInvoke('S3_IMPORT_CONVERT_REQUEST', ({ dryRun = true }) => summaryOf(dryRun ? problem : outcome));
  open({ isImport: true });
  await press('Check file format');
  expect(alert()).toBe('Enter an S3 URL such as s3://bucket/path/to/data.');
  // The doubled slash must not end up in the prefix, which is expected as in/ below.
  await fill('Source S3 URL', 's3://lake//in/');
  await press('Check file format');
  expect(alert()).toBe(problem.error);
  await screen.findByText(/^The files are Plain JSON objects.* Check their format again once they can all be read\.$/);
  problem = {};
  await press('Check file format');
  await screen.findByText('Detected Plain JSON objects in 1 object; 1 item sampled.');
  // The first request already has the bucket and prefix, so the press with an empty URL sent
  // nothing.
  expect(fake.sentOn('S3_IMPORT_CONVERT_REQUEST')[0]).toMatchObject({ bucket: 'lake', prefix: 'in/', dryRun: true });

  // One item is converted and two are not, which is enough to hold the import back.
  outcome = { itemsFailed: 2 };
  await press(importButton);
  expect(alert()).toBe(
    'Converted 1 item into 1 object under s3://lake/in-converted/; 2 items could not be converted and were left out. The import was not started; fix the source files or import s3://lake/in-converted/ manually.',
  );
  // A spinner took the place of the button during the submission. The focus was lost with it and
  // must be on the new button now.
  expect(document.activeElement?.textContent).toBe(importButton);
  expect(fake.sentOn('IMPORT_TABLE_REQUEST')).toEqual([]);

  outcome = {};
  await press(importButton);
  // The import must read the converted objects rather than in/, in the format they were written
  // in.
  expect(fake.sentOn('IMPORT_TABLE_REQUEST')).toMatchObject([
    { params: { S3BucketSource: { S3KeyPrefix: 'in-converted/' }, InputFormat: 'DYNAMODB_JSON' } },
  ]);
  const { requestId, tablePath } = fake.sentOn('IMPORT_TABLE_REQUEST')[0]!;
  // Ends the import, so that none is pending when the next test begins.
  await tell('IMPORT_TABLE_ERROR', { requestId, tablePath, error: 'No.' });
});

test('who comes back to the form still sees that the objects will be converted', async () => {
  fake.onInvoke('S3_IMPORT_CONVERT_REQUEST', () => summaryOf({}));
  const first = open({ isImport: true });
  await fill('Source S3 URL', 's3://lake/in/');
  await press('Check file format');
  const conversion = () => screen.findByRole<HTMLInputElement>('checkbox', { name: /^Convert to DynamoDB JSON/ });
  expect((await conversion()).checked).toBe(true);
  first.unmount();
  open({ isImport: true });
  // The checkbox is rendered only with a check result, so this shows that both the result and the
  // choice outlive the form.
  expect((await conversion()).checked).toBe(true);
});

test('the same import is asked for with the same id, and its end leaves other tabs alone', async () => {
  open({ isImport: true });
  await fill('Source S3 URL', 's3://lake/in.csv.gz');
  // The .gz at the end must not hide the .csv before it.
  expect(screen.getByText(/^The S3 key ends in a CSV extension but/)).toBeTruthy();
  const requests = () => fake.sentOn('IMPORT_TABLE_REQUEST');
  const end = async (error: string) => {
    await press(importButton);
    // Echoes the last request, so that requestId and tablePath match the pending import.
    await tell('IMPORT_TABLE_ERROR', { ...requests().at(-1)!, error });
    expect(alert()).toBe(error);
  };
  await end('First');
  await end('Second');
  // Changes the table and with it the id. Between the first two attempts nothing was changed, so
  // they share one.
  await fill('Table name', 'x');
  await press(importButton);
  const ids = requests().map(({ requestId }) => requestId);
  expect([ids[0] === ids[1], ids[1] === ids[2]]).toEqual([true, false]);

  selectedTabKey = 'another';
  await tell('IMPORT_TABLE_SUCCESS', { ...requests().at(-1)!, description: { ImportStatus: 'IN_PROGRESS' } });
  expect(notifySuccess).toHaveBeenCalledWith('Table import accepted by AWS (IN_PROGRESS).');
  // toMatchObject compares the length of arrays too, so this is the only action: no tab is opened
  // while the user is in another one.
  expect(dispatched).toMatchObject([{ type: 'REGION_TABLES_REQUESTED', profileName: 'dev' }]);
  expect(notifyError).not.toHaveBeenCalled();
});
