/*
 * Drives the table settings dialog against a fake AWS and a local table server, and checks the
 * outcome through a second client. The two servers live for all tests, while each test gets its
 * own table and program from openSettings, which also sets the page, the dialog and the colleague
 * that the rest of the test uses. The colleague plays two parts: it changes tables behind the
 * program's back, and it reads what a save really left there. Scripted refusals are cleared after
 * each test, so none leaks into the next.
 */
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import type { Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { keysSection } from '../../support/backendSession';
import { type FakeAws, startFakeAws } from '../../support/fakeAws';
import { type Program, startProgram } from '../../support/program';
import { startTableServer, type TableServer } from '../../support/tableServer';

const region = 'eu-west-1';
const credentials = { accessKeyId: 'AKIAKEYS', secretAccessKey: 'secret' };
let aws: FakeAws;
let local: TableServer;
/** Somebody else, who works on the same tables. */
let colleague: DynamoDB;
let program: Program;
let page: Page;
let dialog: Locator;

beforeAll(async () => {
  [aws, local] = await Promise.all([startFakeAws({ settleAfterReads: 1 }), startTableServer()]);
});
afterAll(() => Promise.all([aws?.close(), local?.close()]));

afterEach(async () => {
  await program?.stop();
  colleague?.destroy();
  // A scripted error that was never used up would otherwise hit a call of the next test.
  aws.clearScripts();
});

/** Creates a table of the test's own, opens its settings in a new window and gives its ARN. */
async function openSettings(TableName: string, profile: 'keys' | 'local' = 'keys'): Promise<string | undefined> {
  // The colleague has to talk to the same server as the profile under test: the fake AWS for
  // 'keys', the local server for 'local'.
  colleague = new DynamoDB({ endpoint: profile === 'keys' ? aws.url : local.url, region, credentials });
  // It may be there from an earlier try.
  await colleague.deleteTable({ TableName }).catch(() => {});
  // The starting values matter to the tests: capacity 5 and 5, and one tag, team=shop. Later
  // checks tell changed values from untouched ones by them.
  const { TableDescription } = await colleague.createTable({
    TableName,
    AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
    KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
    ProvisionedThroughput: { ReadCapacityUnits: 5, WriteCapacityUnits: 5 },
    Tags: [{ Key: 'team', Value: 'shop' }],
  });
  // The extra endpoint line is written for the local profile alone. With 'keys' that place in the
  // config stays blank.
  program = await startProgram({
    credentials: keysSection(profile),
    config: `
[profile ${profile}]
region = ${region}
${profile === 'local' ? `sorvanta_endpoint_url = ${local.url}` : ''}
`,
    environment: aws.environment,
  });
  page = program.page;
  // A locator is looked up at each use, so it can be made before the dialog is open.
  dialog = page.getByRole('dialog', { name: 'Table Settings' });
  await page.getByRole('treeitem', { name: TableName }).click();
  await page.getByRole('button', { name: 'Open table settings' }).click();
  return TableDescription?.TableArn;
}

/**
 * The exact match keeps 'Close' apart from 'Close Table Settings', which are both used below.
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true });

test('one save changes capacity, an index, time to live, tags and the policy, and keeps what others changed', async () => {
  const TableName = 'orders';
  const ResourceArn = await openSettings(TableName);
  // Read capacity goes from 5 to 9 while write capacity is left alone, so the check after the save
  // expects 9 and 5.
  await dialog.getByLabel('Base table read capacity units').fill('9');
  await dialog.getByRole('switch', { name: 'Time to live' }).press('Space');
  await dialog.getByLabel('TTL attribute name').fill('expires');
  await button('Add index').click();
  await dialog.getByLabel('New index name').fill('by-status');
  await dialog.getByLabel('New index partition key name').fill('status');
  await dialog.getByLabel('New index read capacity units').fill('1');
  await dialog.getByLabel('New index write capacity units').fill('1');
  await dialog.getByLabel('New index write capacity units').press('Enter');
  await button('Add tag').click();
  // The table was created with one tag, so the new one is the second. Its value is left empty and
  // has to arrive as an empty string.
  await dialog.getByLabel('Tag 2 key').fill('owner');
  await button('Insert example').click();
  const policy = dialog.getByRole('textbox', { name: 'Resource-based policy' });
  // A text editor may keep Tab for itself and trap keyboard users. Here the key has to move the
  // focus out of the policy.
  await policy.press('Tab');
  expect(await policy.evaluate(editor => editor === document.activeElement)).toBe(false);
  await dialog.getByRole('checkbox', { name: 'Confirm index creation' }).press('Space');
  // One update for each kind of change: read capacity, the index, time to live, the new tag and
  // the policy make five.
  await dialog.getByText('5 updates will run serially').waitFor();

  // Happens after the dialog has read the table and before the save. The dialog still knows
  // team=shop, so a save that sent all tags back would undo 'logistics'; it may send just the new
  // owner tag.
  await colleague.tagResource({ ResourceArn, Tags: [{ Key: 'team', Value: 'logistics' }] });
  await colleague.updateContinuousBackups({
    TableName,
    PointInTimeRecoverySpecification: { PointInTimeRecoveryEnabled: true },
  });
  await button('Save settings').click();
  // Makes sure that the save is under way before the dialog is closed.
  await dialog.getByRole('list', { name: 'Update progress' }).getByText('Waiting for DynamoDB').waitFor();
  // The save goes on without its dialog.
  await button('Close Table Settings').click();
  await dialog.waitFor({ state: 'hidden' });
  // Searched in the page, since the dialog is already gone when the last step ends.
  await page.getByText('Table settings updated (5 steps)').waitFor();

  // Compares the listed fields alone, but an array has to match in length too, so there must be
  // exactly one index.
  expect(await colleague.describeTable({ TableName })).toMatchObject({
    Table: {
      ProvisionedThroughput: { ReadCapacityUnits: 9, WriteCapacityUnits: 5 },
      GlobalSecondaryIndexes: [{ IndexName: 'by-status', IndexStatus: 'ACTIVE' }],
    },
  });
  // An exact comparison: the colleague's value survived, and no tag was added beyond owner.
  expect((await colleague.listTagsOfResource({ ResourceArn })).Tags).toEqual([
    { Key: 'owner', Value: '' },
    { Key: 'team', Value: 'logistics' },
  ]);
  expect(await colleague.describeTimeToLive({ TableName })).toMatchObject({
    TimeToLiveDescription: { TimeToLiveStatus: 'ENABLED', AttributeName: 'expires' },
  });
  expect((await colleague.getResourcePolicy({ ResourceArn })).Policy).toContain('ReadOnlyFromAccount');
  expect(await colleague.describeContinuousBackups({ TableName })).toMatchObject({
    ContinuousBackupsDescription: { PointInTimeRecoveryDescription: { PointInTimeRecoveryStatus: 'ENABLED' } },
  });
});

test('a refused step shows what was done, and refused reads and a vanished table say so', async () => {
  // The message names the operation, which lets the test recognise which refusal the dialog shows.
  const denied = (operation: string) => ({ code: 'AccessDeniedException', message: `Not allowed: ${operation}` });
  const TableName = 'customers';
  await openSettings(TableName);
  await dialog.getByRole('switch', { name: 'Deletion protection' }).press('Space');
  await dialog.getByLabel('Tag 1 value').fill('ada');
  // Set after the edits and before the save, for one call. The deletion protection step goes
  // through first and the tag step then fails.
  aws.script('TagResource', { times: 1, error: denied('TagResource') });
  await button('Save settings').click();
  await dialog.getByText('Access denied').waitFor();
  // The text of a list item is its mark, description and state joined without spaces, hence
  // 'onapplied' and '(team)failed'. The applied step stays listed as applied although the save as
  // a whole failed.
  expect(await dialog.getByRole('list', { name: 'Update steps' }).getByRole('listitem').allTextContents()).toEqual([
    '✓table customers deletion protection onapplied',
    '✕table customers set 1 tag (team)failed',
  ]);

  // One refused read must not spoil the whole dialog: it names the missing setting and gives the
  // reason on request.
  aws.script('DescribeTimeToLive', { times: 1, error: denied('DescribeTimeToLive') });
  await button('Fetch again').click();
  await dialog.getByText('Not available for this endpoint: time to live.').waitFor();
  await dialog.getByText('Why?').click();
  await dialog.getByText('Not allowed: DescribeTimeToLive').waitFor();
  expect(await dialog.getByRole('switch').count()).toBe(3);

  // The step that was applied above had turned protection on, and DynamoDB refuses to delete a
  // protected table.
  await colleague.updateTable({ TableName, DeletionProtectionEnabled: false });
  await colleague.deleteTable({ TableName });
  // Gives the save a change to send, now that the table is gone.
  await dialog.getByLabel('Tag 1 value').fill('ada');
  await button('Save settings').click();
  await dialog.getByText('Requested resource not found').waitFor();
  await button('Close').click();
  await dialog.waitFor({ state: 'hidden' });
});

test('a local endpoint offers what it has', async () => {
  await openSettings('drafts', 'local');
  // The pattern leaves room for further names before the two that it asks for.
  await dialog.getByText(/Not available for this endpoint: .*global table replicas, resource-based policy/).waitFor();
  // A single change from 5 to 6, so the message counts one step.
  await dialog.getByLabel('Base table read capacity units').fill('6');
  await button('Save settings').click();
  await page.getByText('Table settings updated (1 step)').waitFor();
});
