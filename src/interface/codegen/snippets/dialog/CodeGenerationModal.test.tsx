/*
 * Mounts the dialog against a fake platform and reads the generated code out of a plain textarea
 * in place of the editor. The code is written asynchronously, so the tests poll for a text or wait
 * for the alert. A rerender changes the tab or the request function while the dialog keeps its own
 * state, and a user event changes the language or a switch. The last test needs no dialog: it
 * checks the file names that belong to the languages.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../../../test/support/fakePlatform';
import { ordersTab } from '../../../../../test/support/ordersTab';
import { setPlatform } from '../../../platform';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import type { TabRecord } from '../../../state/tabs';
import { codeFileName } from '../codeFileName';
import { CODE_TEMPLATES } from '../codeTargets';
import type { SnippetRequest } from '../SnippetRequest';
import { CodeGenerationModal } from './CodeGenerationModal';

vi.mock('../../../state/Notifications');
// Vite makes a constructor of a ?worker import; an empty class replaces it, so no real worker
// starts here.
vi.mock('../../types/writeTypes.worker?worker', () => ({ default: class {} }));
vi.mock('../../../ui', async original => ({
  ...(await original<object>()),
  CodeEditor: ({ value }: { value: string }) => <textarea aria-label="Code" readOnly value={value} />,
}));

const request: SnippetRequest = { method: 'scan', profile: 'work', region: 'eu-west-1', tableName: 'Orders' };
const tab = ordersTab();
const user = userEvent.setup({ delay: null });

// Without clearing, a notification from an earlier test could satisfy the assertions of a later
// one.
beforeEach(() => {
  vi.clearAllMocks();
  setPlatform(createFakePlatform());
});

/**
 * The effect in useSnippet depends on the identity of `readRequest`, so a new function makes the
 * dialog write the code again.
 */
const dialog = (readRequest: () => SnippetRequest, changes: Partial<TabRecord> = {}) => (
  <CodeGenerationModal tab={{ ...tab, ...changes }} readRequest={readRequest} isVisible onClose={() => {}} />
);
const code = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Code' }).value;
const choose = (language: string) => user.selectOptions(screen.getByLabelText('Language'), language);
const copy = () => user.click(screen.getByRole('button', { name: 'Copy to clipboard' }));

test('each language has its own switches, and keeps what the user chose', async () => {
  render(dialog(() => request));
  await user.click(screen.getByRole('switch', { name: 'Runnable script (main)' }));
  await expect.poll(code).toContain('parseLimit');
  await choose('Bash (CLI)');
  // queryAllByRole gives an empty array where getAllByRole would throw.
  expect(screen.queryAllByRole('switch')).toEqual([]);
  await expect.poll(code).toContain('aws dynamodb scan');
  await choose('Typescript');
  // JavaScript code has a parseLimit too, so the typed parameter proves that this is Typescript.
  // It also proves that the switch stayed on during the visit to Bash, which shows none.
  await expect.poll(code).toContain('const parseLimit = (args: string[])');
  expect(screen.getAllByRole('switch')).toHaveLength(6);
});

test('code that is not that of the typed query says so', () => {
  const { rerender } = render(dialog(() => request));
  const note = () => screen.queryByText(/not of the query you typed/);
  expect(note()).toBeNull();
  rerender(dialog(() => request, { filteringType: 'SQL' }));
  expect(note()).toBeTruthy();
});

test('code of other filters cannot be taken along', async () => {
  const { rerender } = render(dialog(() => request));
  // There has to be finished code before the request fails, or there would be nothing old to copy
  // by mistake.
  await expect.poll(code).toContain('"Orders"');
  const failing = () => {
    throw new Error('Binary key values cannot be empty.');
  };
  rerender(dialog(failing));
  expect((await screen.findByRole('alert')).textContent).toBe(
    'Code generation for Javascript failed:Binary key values cannot be empty.',
  );
  // After a failure the snippet still holds the earlier code beside the error, so copying has to
  // be refused because of the error.
  await copy();
  expect(notifyError).toHaveBeenCalledWith('Binary key values cannot be empty.', 'Nothing to copy');
  const corrected = () => ({ ...request, filterExpression: 'a = b' });
  rerender(dialog(corrected));
  await expect.poll(() => screen.queryByRole('alert')).toBeNull();
  await copy();
  expect(notifySuccess).toHaveBeenCalledWith('Copied to clipboard!');
});

test.each([
  [
    'MyTable-prod',
    'my-table-prod.js my-table-prod.ts my_table_prod.py my_table_prod.go MyTableProd.cs my-table-prod.sh',
  ],
  ['2024-data', '2024-data.js 2024-data.ts t_2024_data.py t_2024_data.go T2024Data.cs 2024-data.sh'],
  ['...', 'table.js table.ts table.py table.go Table.cs table.sh'],
])('files with code about %s have a name in the style of their language', (tableName, names) => {
  const written = CODE_TEMPLATES.map(codeTarget => codeFileName(tableName, codeTarget));
  // Languages that share a file name count once, in the order of CODE_TEMPLATES; names for Rust
  // are left out.
  expect([...new Set(written)].filter(name => !name.endsWith('.rs')).join(' ')).toBe(names);
});
