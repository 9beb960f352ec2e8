/*
 * Tests the table settings dialog through a fake platform. A test opens the dialog, emits the
 * result of its read, works the fields as a user would and looks at the requests sent. Results and
 * progress are emitted by hand and spread the request they answer, so they carry the members that
 * tie them to it. The emits run inside `act`, which lets React finish rendering before the next
 * assertion. After each test the saves get a closing error, since a save is followed beyond its
 * dialog.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { profileWith } from '../../../../test/support/mainWindow';
import { settingsSnapshot } from '../../../../test/support/settingsSnapshot';
import type { TableSettingsSnapshot } from '../../../shared/protocol/tableSettings';
import { setPlatform } from '../../platform';
import { DialogHost, openDialog } from '../../state/dialogs';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { TabsContext } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { hasUnsavedChanges } from '../../utils/reloadPage';
import { TableSettingsModal } from './TableSettingsModal';

// The notifications become mocks, so the tests can check calls that would otherwise show up
// outside the dialog.
vi.mock('../../state/Notifications');
vi.mock('../../ui/editor/CodeEditor');

const tablePath = 'dev#eu-west-1#orders';
/**
 * The dialog gets no activeIndexName here and falls back on this last query, which is why deleting
 * `by-date` brings a warning about the current tab.
 */
const tabs = [{ key: 'tab', lastParamsUsed: { params: { IndexName: 'by-date' } } }];
let fake: FakePlatform;
let user: UserEvent;

beforeEach(() => {
  // The mocks last for the whole file; without this, calls of one test would count in the next.
  vi.clearAllMocks();
  Element.prototype.scrollIntoView ??= () => {};
  fake = createFakePlatform();
  setPlatform(fake);
  user = userEvent.setup({ delay: null });
});

afterEach(() => {
  const error = { kind: 'aws', message: 'The test ended.' } as const;
  // A save without a result would still be running when the next test starts, and
  // hasUnsavedChanges would report it there.
  for (const save of fake.sentOn('UPDATE_TABLE_SETTINGS_REQUEST')) {
    act(() => fake.emit('UPDATE_TABLE_SETTINGS_RESULT', { ...save, error }));
  }
});

/**
 * Opens the dialog and, given facts, answers its first read at once. Without facts the dialog
 * stays loading, so that a test can send an error instead.
 */
function open(facts?: Partial<TableSettingsSnapshot>): void {
  render(
    <TabsContext.storeContext value={createStore((state: object) => state, { tabs }) as never}>
      <DialogHost />
    </TabsContext.storeContext>,
  );
  const table = { tablePath, tabKey: 'tab', canAuthenticateWithSso: true };
  act(() => openDialog(control => <TableSettingsModal {...control} {...table} />));
  if (facts) answer({ settings: settingsSnapshot(facts) });
}

/** Answers the latest read of the settings. */
function answer(
  outcome: { settings: TableSettingsSnapshot } | { error: { kind: 'aws'; code: string; message: string } },
) {
  // Needs a read that has already been sent. After a reload it answers the new one, as it takes
  // the last in the list.
  act(() => fake.emit('TABLE_SETTINGS_RESULT', { ...fake.sentOn('TABLE_SETTINGS_REQUEST').at(-1)!, ...outcome }));
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const field = (name: string) => screen.getByRole<HTMLInputElement>('textbox', { name });
/**
 * The latest save only, so with a second save in one test it moves on to that one.
 */
const saved = () => fake.sentOn('UPDATE_TABLE_SETTINGS_REQUEST').at(-1)!;
/**
 * Throws when no plan is listed, so it also asserts that something is planned.
 */
const plannedUpdates = () =>
  within(screen.getByRole('list', { name: 'Planned updates' }))
    .getAllByRole('listitem')
    .map(item => item.textContent);

/**
 * Has a read maximum of 500 and no write maximum, to cover a set and an unset limit in one table.
 */
const throughput = {
  status: 'ACTIVE',
  onDemandThroughput: { maxReadRequestUnits: 500 },
  warmThroughput: { readUnitsPerSecond: 12_000 },
  provisionedThroughput: {},
};
const byDate = {
  indexName: 'by-date',
  keySchema: [{ attributeName: 'date', keyType: 'HASH' as const }],
  projection: { type: 'ALL' as const },
  status: 'ACTIVE',
  itemCount: 1200,
};

test('only what the user changed is sent, with what was seen', async () => {
  open({
    table: throughput,
    deletionProtection: { available: true, enabled: true },
    timeToLive: { available: true, status: 'ENABLING', attributeName: 'expires' },
    tags: { available: true, tags: [{ key: 'team', value: 'shop' }] },
    resourcePolicy: { available: true, policy: '{"Statement":[]}', revisionId: '7' },
  });
  expect(button('Save settings').disabled).toBe(true);
  // Typing appends: `shop` becomes `shops`, which is the value expected in the draft below.
  await user.type(field('Tag 1 value'), 's');
  expect(plannedUpdates()).toEqual(['table orders set 1 tag (team)']);
  await user.click(button('Save settings'));
  // An untouched maximum is listed as kept, whether it has a value or not. Time to live, deletion
  // protection and the policy were not changed and must not turn up.
  expect(saved().draft).toEqual({
    table: { keptMaximums: ['maxReadRequestUnits', 'maxWriteRequestUnits'] },
    globalSecondaryIndexes: [],
    tags: { set: [{ key: 'team', value: 'shops' }], remove: [] },
  });
  // The tags as they were read, before the edit, travel with the save.
  expect(saved().seen?.tags.tags).toEqual([{ key: 'team', value: 'shop' }]);

  act(() => fake.emit('UPDATE_TABLE_SETTINGS_RESULT', { ...saved(), error: { kind: 'timeout', message: 'Too long' } }));
  expect(screen.getByText(/must be entered anew/)).toBeTruthy();
  await user.click(button('Fetch again'));
  const resourcePolicy = { available: true, policy: '{"Statement":[]}', revisionId: '8' } as const;
  // The second read brings revision 8 in place of 7, and the deletion must name the new one.
  answer({ settings: settingsSnapshot({ table: throughput, resourcePolicy }) });
  await user.clear(field('Base table maximum reads per second'));
  await user.click(button('Delete policy'));
  // The trailing blank is accepted, and the request carries the trimmed word.
  await user.type(field('Type DELETE to confirm policy deletion'), 'DELETE ');
  await user.click(button('Save settings'));
  expect(saved()).toMatchObject({
    draft: { table: {}, resourcePolicy: { delete: true, revisionId: '8' } },
    confirmedPolicyDeletion: 'DELETE',
  });
  // toMatchObject with an empty `table` accepts any object there, so the exact content is checked
  // on its own. The cleared read maximum is no longer kept; the write maximum still is.
  expect(saved().draft.table).toEqual({ keptMaximums: ['maxWriteRequestUnits'] });
});

test('a confirmation is good only for the changes that it was given for', async () => {
  open({
    billingMode: 'PROVISIONED',
    table: { ...throughput, provisionedThroughput: { readCapacityUnits: 5, writeCapacityUnits: 5 } },
    indexes: { global: [byDate], local: [] },
    globalSecondaryIndexes: [
      { ...throughput, indexName: 'by-date', provisionedThroughput: { readCapacityUnits: 1, writeCapacityUnits: 1 } },
    ],
  });
  const modeTick = () => screen.getByRole<HTMLInputElement>('checkbox', { name: 'Confirm capacity mode change' });
  await user.click(screen.getByText('On-demand'));
  await user.click(modeTick());
  expect(button('Save settings').disabled).toBe(false);

  // A further change makes it another plan, so the tick given for the capacity mode alone is
  // withdrawn.
  await user.click(button('Delete index by-date'));
  expect(screen.getByText(/^The current tab's query uses by-date/)).toBeTruthy();
  expect(modeTick().checked).toBe(false);
  await user.click(modeTick());
  // The name is compared with its case, so `By-date` confirms nothing.
  await user.type(field('Type by-date to confirm deletion'), 'By-date');
  expect(button('Save settings').disabled).toBe(true);
  await user.clear(field('Type by-date to confirm deletion'));
  // A leading blank is forgiven. Enter saves without a click on the button, so the dialog's submit
  // path is covered too.
  await user.type(field('Type by-date to confirm deletion'), ' by-date{Enter}');
  expect(saved()).toMatchObject({ confirmedBillingModeChange: true, confirmedIndexDeletions: ['by-date'] });
});

test('the section that was chosen is the marked one, also where the page cannot scroll that far', async () => {
  open({});
  const sections = within(screen.getByRole('navigation', { name: 'Sections of the settings' }));
  const marked = () => sections.getAllByRole('button', { current: true }).map(section => section.textContent);
  await user.click(sections.getByRole('button', { name: 'Replicas' }));
  const page = screen.getByRole('heading', { name: 'orders' }).closest('[data-section]')!.parentElement!;
  // A scroll event with the position unchanged must not move the mark away from the section just
  // chosen.
  fireEvent.scroll(page);
  expect(marked()).toEqual(['Replicas']);
  // Once the position has really changed, the choice no longer holds and the mark follows the
  // page.
  page.scrollTop = 1;
  fireEvent.scroll(page);
  expect(marked()).toEqual(['Review']);
});

test('an emptied capacity is a problem, not "no change"', async () => {
  const provisionedThroughput = { readCapacityUnits: 5, writeCapacityUnits: 5 };
  open({ billingMode: 'PROVISIONED', table: { ...throughput, provisionedThroughput } });
  await user.clear(field('Base table read capacity units'));
  // Appends to the present 5 and makes 50, a valid change. The alert therefore speaks of the
  // emptied read units alone.
  await user.type(field('Base table write capacity units'), '0');
  expect(screen.getByRole('alert').textContent).toBe('table orders read capacity units must be a positive integer.');
  // Read is back at its old 5, so the plan's one update comes from the write units.
  await user.type(field('Base table read capacity units'), '5');
  expect(plannedUpdates()).toEqual(['table orders provisioned capacity']);
});

test('nothing is saved as long as a new index is filled in and not added', async () => {
  open({ indexes: { global: [], local: [] } });
  await user.click(screen.getByRole('switch', { name: 'Deletion protection' }));
  await user.click(button('Add index'));
  // An open but empty form does not block the other change; the first typed letter does.
  expect(button('Save settings').disabled).toBe(false);
  await user.type(field('New index name'), 'by-colour');
  expect(button('Save settings').disabled).toBe(true);
  // getByText throws when nothing matches, so this line is an assertion as well.
  screen.getByText('Add the new index first, or cancel it');
  await user.click(within(screen.getByRole('form', { name: 'New global secondary index' })).getByText('Cancel'));
  expect(button('Save settings').disabled).toBe(false);
});

test('two tags with one key are refused, so that neither value is lost', async () => {
  open({
    tags: {
      available: true,
      tags: [
        { key: 'a', value: '1' },
        { key: 'b', value: '2' },
      ],
    },
  });
  await user.clear(field('Tag 1 key'));
  // Renames `a` to `b`, so two rows now share a key. Both rows get a message, besides the one for
  // the plan.
  await user.type(field('Tag 1 key'), 'b');
  const problems = screen.getAllByRole('alert').map(alert => alert.textContent);
  expect(problems).toContain('Tag "b" was set more than once. Tag keys must be unique.');
  expect(problems.filter(problem => problem?.includes('appears more than once'))).toHaveLength(2);
  // Removes the second row, the old `b` with the value 2. The renamed row stays, so `a` is removed
  // and `b` is set to 1.
  await user.click(screen.getAllByRole('button', { name: 'Remove tag b' })[1]!);
  expect(plannedUpdates()).toEqual(['table orders remove 1 tag (a)', 'table orders set 1 tag (b)']);
});

test('a save is followed to its end, also when the dialog is closed before', async () => {
  open({});
  const protect = async () => {
    await user.click(screen.getByRole('switch', { name: 'Deletion protection' }));
    await user.click(button('Save settings'));
  };
  await protect();
  const steps = { label: 'table orders deletion protection on', appliedUpdates: [], pendingUpdates: ['more'] };
  const progress = { ...steps, elapsedMs: 0, attempt: 1, detail: 'Waiting for DynamoDB… 2 s' };
  act(() => fake.emit('UPDATE_TABLE_SETTINGS_PROGRESS', { ...saved(), ...progress }));
  expect(screen.getByRole('list', { name: 'Update progress' }).textContent).toContain('Waiting for DynamoDB… 2 s');
  const done = { noOp: false, appliedUpdates: ['table orders deletion protection on'] };
  act(() => fake.emit('UPDATE_TABLE_SETTINGS_RESULT', { ...saved(), ...done, settings: settingsSnapshot() }));
  // One applied update gives "1 step", and the tab's table details are fetched again exactly once.
  expect(notifySuccess).toHaveBeenCalledWith('Table settings updated (1 step)');
  expect(fake.sentOn('TABLE_DETAILS_REQUEST')).toEqual([{ tablePath, key: 'tab' }]);

  await protect();
  await user.click(button('Close Table Settings'));
  // Passes when the dialog is gone as well as when it sits in an inert part: without a dialog the
  // chain gives undefined, which is not null.
  expect(screen.queryByRole('dialog')?.closest('[inert]')).not.toBeNull();
  // The running save still counts as unsaved after its dialog has closed, until its result
  // arrives.
  expect(hasUnsavedChanges()).toBe(true);
  const error = {
    kind: 'aws' as const,
    message: 'Refused.',
    failedUpdate: 'the second',
    appliedUpdates: ['the first'],
    skippedUpdates: ['the third'],
  };
  act(() => fake.emit('UPDATE_TABLE_SETTINGS_RESULT', { ...saved(), error }));
  // No dialog is left to show the error, so the notification has to tell what was applied, what
  // failed and what was not tried.
  expect(notifyError).toHaveBeenCalledWith(
    'Refused. Applied: the first. Failed: the second. Not attempted: the third.',
    'The settings of orders were not saved completely',
  );
  expect(fake.sentOn('TABLE_DETAILS_REQUEST'), 'the first step has changed the table').toHaveLength(2);
  expect(hasUnsavedChanges()).toBe(false);
  // The next page tells of a save that has no end here.
  const begun = { kind: 'settings', tablePath };
  const ended = { ...begun, isOver: true };
  // Both saves report a beginning and an end, the failed one too.
  expect(fake.sentOn('TABLE_WORK')).toMatchObject([begun, ended, begun, ended]);
});

test('after an expired session the user signs in and the settings load again', async () => {
  open();
  answer({ error: { kind: 'aws', code: 'ExpiredTokenException', message: 'Expired' } });
  expect(screen.getByText('AWS session expired')).toBeTruthy();
  await user.click(button('Authenticate'));
  // The profile's name is the first part of the table path, `dev`.
  expect(fake.sentOn('SSO_REQUEST')).toEqual([{ profileName: 'dev' }]);
  // A sign-in to another profile must not start a read: the count stays at one.
  act(() => fake.emit('PROFILE_RESULT', profileWith('other')));
  expect(fake.sentOn('TABLE_SETTINGS_REQUEST')).toHaveLength(1);
  act(() => fake.emit('PROFILE_RESULT', profileWith('dev')));
  // The first read is out of date once the second is sent. Its late error has to be ignored, or it
  // would replace the loading state.
  const [late] = fake.sentOn('TABLE_SETTINGS_REQUEST');
  act(() => fake.emit('TABLE_SETTINGS_RESULT', { ...late!, error: { kind: 'aws', message: 'Late' } }));
  answer({ settings: settingsSnapshot() });
  expect(screen.getByRole('heading', { name: 'orders' })).toBeTruthy();
});
