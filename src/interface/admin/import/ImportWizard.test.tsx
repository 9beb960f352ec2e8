/*
 * Drives the import dialog from outside: a fake platform emits the analysis and the progress
 * reports, a simulated user clicks and types, and the tests check the messages sent, the texts
 * shown and the notices raised. The helpers spread small changes over one fixed analysis and one
 * fixed report, so each test names just what differs. The usual order is to open the wizard,
 * finish the analysis, press the import button and then tell of progress. The last test leaves the
 * dialog out and runs the column hook alone.
 */
import { act, render, renderHook, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { pretendGridSize } from '../../../../test/support/gridLayout';
import type { ImportAnalysis, ImportState } from '../../../shared/protocol/transfer';
import { setPlatform } from '../../platform';
import { DialogHost, openDialog } from '../../state/dialogs';
import { notifyInfo, notifySuccess, notifyWarning } from '../../state/Notifications';
import { TabsContext } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { ImportWizard } from './ImportWizard';
import { useImportColumns } from './useImportColumns';

// Replaces the notices with mocks, so that their calls can be checked and no notice is drawn among
// the elements that the tests look up.
vi.mock('../../state/Notifications');

const file = { filePath: '/data/people.csv', tablePath: 'dev#eu-west-1#people', requestId: 'import-1' };
const schema = { KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }], AttributeDefinitions: [] } as never;
const analysis: ImportAnalysis = {
  extension: '.csv',
  requestId: file.requestId,
  handleId: file.requestId,
  totalRows: 2_000,
  compatibleRows: 2_000,
  columns: ['id', 'city', 'nothing'],
  emptyColumns: ['nothing'],
  importableRecordsHead: [{ id: 7, city: '["Ulm"]' }],
  attributeTypes: { id: 'S' },
  columnTypes: { id: 'number', city: 'list (array)', nothing: 'string' },
  certainColumns: [],
  textColumnsWithJson: [],
  hasEmptyValues: true,
  failures: [],
  omittedFailureCount: 0,
};
/**
 * The counts fit together: 475 imported and 25 failed make the 500 processed. With 475 overwritten
 * the closing text names no new items, so a test that wants that sentence has to set
 * overwrittenCount to 0.
 */
const progress: ImportState = {
  handleId: file.requestId,
  tablePath: file.tablePath,
  toImport: 2_000,
  compatibleRows: 2_000,
  seenCount: 500,
  processedCount: 500,
  importedCount: 475,
  writtenCount: 475,
  overwrittenCount: 475,
  mergedCount: 0,
  skippedCount: 0,
  failedCount: 25,
  unansweredCount: 0,
  cancelledCount: 0,
  isFinished: false,
  cancelled: false,
  failures: [],
  omittedFailureCount: 0,
  logFile: '/logs/import_1.log',
};

let fake: FakePlatform;
const onClose = vi.fn();
const dispatched: unknown[] = [];
const user = userEvent.setup({ delay: null });

// Mocks, actions and stored choices start afresh here, but the wizard's last concurrency lives in
// its module and outlasts a test: after the first test it is 500, not 100.
beforeEach(() => {
  vi.clearAllMocks();
  dispatched.length = 0;
  localStorage.clear();
  fake = createFakePlatform();
  setPlatform(fake);
});

function renderWithTabs(content: ReactNode): void {
  const shown = { key: 'tab', tablePath: file.tablePath, data: {} };
  // Records each action and hands back the same state, so a refetch shows up as an entry in the
  // list and nothing else happens.
  const note = (state: object, action: unknown) => {
    dispatched.push(action);
    return state;
  };
  const tabs = createStore(note, { tabs: [shown] });
  render(<TabsContext.storeContext value={tabs as never}>{content}</TabsContext.storeContext>);
}
const finishAnalysis = (found: Partial<ImportAnalysis> = {}) =>
  act(() => fake.emit('IMPORT_ANALYSIS', { ...analysis, ...found }));

/**
 * Opens the wizard and ends the analysis at once, so a test starts at the step where the user can
 * choose. Messages sent on opening have gone out by then.
 */
function openWizard(found?: Partial<ImportAnalysis>, attributesList = ['id', 'city']): void {
  renderWithTabs(<ImportWizard isVisible onClose={onClose} tab={{ schema, attributesList }} {...file} />);
  finishAnalysis(found);
}
/**
 * Each call spreads over the fixed report, not over the one told before: an error or a count from
 * an earlier call is gone unless it is given again.
 */
const tell = (news: Partial<ImportState>) => act(() => fake.emit('IMPORT_PROGRESS', { ...progress, ...news }));
/**
 * Gives null where there is no such button, so that a test can also check its absence.
 */
const button = (name: string) => screen.queryByRole('button', { name });
const status = () => screen.getByRole('status').textContent;

test('the wizard sends what the user chose, and leaves out empty columns that the user sees no more', async () => {
  openWizard();
  expect(fake.sentOn('READ_FILE_FOR_IMPORT')).toEqual([file]);
  // This tick stays in the choices although the next click hides its checkbox. The message below
  // must still say keepEmptyStrings: false, because skipping empty values wins.
  await user.click(screen.getByRole('checkbox', { name: /^Keep empty CSV cells/ }));
  await user.click(screen.getByRole('checkbox', { name: /^Only import attributes/ }));
  expect(screen.queryByRole('checkbox', { name: /^Keep empty CSV cells/ })).toBeNull();
  screen.getByText(/1 of the file's 3 columns have no value in any row and are left out\./);
  await user.selectOptions(screen.getByLabelText('Import Merging Strategy'), 'Skip Conflicts');
  const concurrency = screen.getByRole('textbox', { name: 'Import Writes Concurrency' });
  await user.clear(concurrency);
  // Enter ends the typing and submits in one go. The typed 1000 has to arrive as 500, which shows
  // that the start uses the corrected number and not the one from the last render.
  await user.type(concurrency, '1000{Enter}');
  expect(fake.sentOn('IMPORT_START')).toEqual([
    {
      handleId: file.requestId,
      tablePath: file.tablePath,
      concurrency: 500,
      mergingStrategy: 'Skip Conflicts',
      keepEmptyStrings: false,
      skipEmptyValues: true,
      conversion: [
        { field: 'id', type: 'string' },
        { field: 'city', type: 'list (array)' },
        { field: 'nothing', type: 'exclude attribute' },
      ],
    },
  ]);
});

test('who leaves something out is told that items in the table will lose it', async () => {
  // The test DOM has no layout, and a virtualized grid without a size would draw no columns, hence
  // no type selects to choose from.
  pretendGridSize(1000, 300);
  openWizard();
  const warning = () => screen.queryByText(/^Items of the file that are in the table already will lose/)?.textContent;
  // No column is left out yet, so the warning stands without names. It appears because the
  // analysis reports empty values.
  expect(warning()).toContain('will lose whatever their rows lack. Merge');
  await user.selectOptions(screen.getByLabelText('Type of column 2'), 'exclude attribute');
  expect(warning()).toContain('will lose whatever their rows lack, such as "city". Merge');
  await user.selectOptions(screen.getByLabelText('Import Merging Strategy'), 'Merge (Prefer Imported Data)');
  expect(warning()).toBeUndefined();

  // Leaving out the key column removes the options with their merge warning and puts the alert in
  // their place; the button stays but is disabled.
  await user.selectOptions(screen.getByLabelText('Type of column 1'), 'exclude attribute');
  expect(screen.getByRole('alert').textContent).toBe('No row can be imported without its key: "id".');
  expect(button('Import records')).toHaveProperty('disabled', true);
});

test('a file with some attributes only takes the others from the items that it overwrites', () => {
  // Of the nine attributes, "id" and "city" are in the file. Seven remain: five are named and the
  // other two are counted.
  openWizard({}, ['id', 'name', 'stock', 'city', 'a', 'b', 'c', 'd', 'e']);
  screen.getByText(/whatever their rows lack, such as "name", "stock", "a", "b", "c", 2 other attributes\. Merge/);
});

test('only the last report ends an import, whatever went wrong before', async () => {
  openWizard();
  await user.click(button('Import records')!);
  tell({ error: 'One batch failed.' });
  screen.getByText('One batch failed.');
  // The error of one batch leaves the import running, so the counts go on being shown beside it.
  expect(status()).toBe('Processed 500 of 2,000: 475 imported, 25 failed, 0 skipped.');
  await user.keyboard('{Escape}');
  expect(onClose).not.toHaveBeenCalled();
  await user.click(button('Cancel import')!);
  expect(fake.sentOn('IMPORT_CANCEL')).toHaveLength(1);
  // A report that arrives after the cancelling must not bring the import back to its running step:
  // the button has to stay disabled.
  tell({ processedCount: 525 });
  expect(button('Cancelling...')).toHaveProperty('disabled', true);
  // The table is fetched again when the last report comes, not while rows are still being written.
  expect(dispatched).toEqual([]);
  const work = { kind: 'import', tablePath: file.tablePath };
  expect(fake.sentOn('TABLE_WORK')).toMatchObject([work]);
  // The counts cover the whole file: 500 processed, 100 unanswered and 1,400 not attempted make
  // 2,000.
  tell({ isFinished: true, cancelled: true, unansweredCount: 100, cancelledCount: 1_400 });
  expect(fake.sentOn('TABLE_WORK')).toMatchObject([work, { ...work, isOver: true }]);
  expect(dispatched).toMatchObject([{ type: 'FETCH_DATA_REQUEST' }]);
  expect(status()).toContain(
    '475 rows imported, 25 failed, 0 skipped. 100 rows were sent without an answer and may or may not be in the table. 1,400 rows were not attempted (cancelled).',
  );
  expect(notifyWarning).toHaveBeenCalledWith('Import cancelled. Completed writes were kept.');
  await user.click(button('Open log')!);
  expect(fake.opened).toEqual([progress.logFile]);
  await user.click(button('Close')!);
  // Closing a finished import has nothing left to cancel, so the count of cancel messages stays at
  // one.
  expect(fake.sentOn('IMPORT_CANCEL')).toHaveLength(1);
});

test('an import that ends with its dialog is told of behind the next one, and shows what it has written', async () => {
  renderWithTabs(<DialogHost />);
  act(() => openDialog(control => <ImportWizard {...control} tab={{ schema }} {...file} />));
  finishAnalysis();
  await user.click(button('Import records')!);
  // Closing is possible in the middle of the writing. The last report arrives when another dialog
  // is open, so what listens for it must outlive the wizard.
  await user.click(button('Close Import Wizard')!);
  act(() => openDialog(() => <p>Another dialog</p>));
  tell({ isFinished: true, cancelled: true });
  expect(notifyWarning).toHaveBeenCalledWith('Import cancelled. Completed writes were kept.');
  expect(dispatched).toMatchObject([{ type: 'FETCH_DATA_REQUEST' }]);
});

test.each([
  [19, 'Nothing was imported: 19 rows skipped.'],
  [18, 'Data Imported!'],
])('after 19 rows, of which %s were skipped, the notice says "%s"', async (skippedCount, text) => {
  openWizard();
  await user.click(button('Import records')!);
  // With 18 skipped, one row is imported and none overwritten or merged, so one item is new. With
  // 19 skipped nothing is imported, and the notice must not speak of success.
  tell({ isFinished: true, failedCount: 0, importedCount: 19 - skippedCount, overwrittenCount: 0, skippedCount });
  if (skippedCount === 18) expect(status()).toMatch(/18 skipped\. 1 of the imported items is new\./);
  // Takes the arguments of the last call of both mocks together, so the test fixes the words of
  // the notice but not which of the two functions gives it.
  const notices = [notifyInfo, notifySuccess].flatMap(notify => vi.mocked(notify).mock.lastCall ?? []);
  expect(notices).toContain(text);
});

test.each<[string, Partial<ImportAnalysis>]>([
  ['This file contains no data rows.', { totalRows: 0, compatibleRows: 0 }],
  ['No rows contain valid required key fields (id).', { compatibleRows: 0 }],
  ['Row 2 has 3 cells', { error: 'Row 2 has 3 cells' }],
])('"%s" leaves nothing to import, and closing forgets the file', async (text, found) => {
  openWizard(found);
  screen.getByText(text);
  expect(button('Import records')).toBeNull();
  await user.click(button('Close')!);
  // The import never began, yet closing sends a cancel message, which lets go of the analysed
  // file.
  expect(fake.sentOn('IMPORT_CANCEL')).toEqual([{ requestId: file.requestId, handleId: file.requestId }]);
  expect(onClose).toHaveBeenCalled();
});

test('where a file tells its types, values change only in columns that the user, the table or its digits give one', () => {
  // Having jsonColumns at all, even an empty list, marks a file that tells its types. Without it,
  // as in the CSV analysis above, each column gets an entry in the conversion.
  const rows: ImportAnalysis = {
    ...analysis,
    jsonColumns: [],
    columns: ['id', 'city', 'nothing', 'postcode'],
    columnTypes: { id: 'number', city: 'boolean', nothing: 'number', postcode: 'string' },
    certainColumns: ['postcode'],
  };
  const { result } = renderHook(() => useImportColumns(rows, { skipEmptyValues: false, keepEmptyStrings: false }));
  // The table declares "id" as a string, which goes before the number found in the file. The
  // others show the type found.
  expect(result.current.types).toEqual(['string', 'boolean', 'number', 'string']);
  act(() => result.current.setType('nothing', 'string'));
  // "city" has no entry: neither the user nor the table gave it a type and it is not among the
  // certain columns, so its values stay as the file has them.
  expect(result.current.conversion).toEqual([
    { field: 'id', type: 'string' },
    { field: 'nothing', type: 'string' },
    { field: 'postcode', type: 'string' },
  ]);
});
