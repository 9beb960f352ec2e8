/*
 * Drives the designer through its rendered screen and checks what ends up in the model store, in
 * the saved models or in the fields. Before each test the saved models and the local storage are
 * emptied and a new fake platform is set, so that a test does not start from what the one before
 * left. Most tests begin with open, which stores a model under the key "tab" and then draws the
 * designer with that same key. The store it returns is the one the drawn designer edits, so
 * store.model shows the result of a click or a typed text.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../test/support/fakePlatform';
import { pretendGridSize } from '../../../test/support/gridLayout';
import { setPlatform } from '../platform';
import { ToastContainer } from '../ui';
import { DesignerErrorBoundary } from './DesignerErrorBoundary';
import {
  type Cells,
  createDesignerModel,
  type DesignerModel,
  deleteSavedModel,
  listSavedModels,
  loadModelQueries,
  type ModelStore,
  newRow,
  saveModelQuery,
  showModel,
} from './model';

// Vitest lifts this call above the imports, so the designer gets the replaced editor although its
// import stands higher up. The JSON test relies on the replacement being a plain textbox that
// takes a change event.
vi.mock('../ui/editor/CodeEditor');

/**
 * Set anew before each test and shared by the helpers below.
 */
let user: UserEvent;
/**
 * These fill the props that the designer needs; no test here looks at their calls.
 */
const outputs = {
  onExport: vi.fn(),
  onOnetableExport: vi.fn(),
  onDynamoDBToolboxModelExport: vi.fn(),
  setNewTableInitialData: vi.fn(),
};

beforeEach(() => {
  pretendGridSize(2000, 800);
  for (const { name } of listSavedModels()) deleteSavedModel(name);
  localStorage.clear();
  // This has to follow the clear, which would wipe it again.
  localStorage.setItem('SHOW_SINGLE_TABLE_DESIGNER_TUTORIAL', '0');
  setPlatform(createFakePlatform());
  // With no delay, user-event does not wait on a timer between two keys.
  user = userEvent.setup({ delay: null });
});

/**
 * The key "tab" must be the one given to showModel, or the designer would draw another model. The
 * toast container stands beside it for the messages and offers that tests look for.
 */
function draw(): void {
  render(
    <>
      <DesignerErrorBoundary tabKey="tab" {...outputs} />
      <ToastContainer />
    </>,
  );
}

/** Opens a model with these items in the table view. */
async function open(items: Cells[], changes: Partial<DesignerModel> = {}): Promise<ModelStore> {
  // Tests that add or hide columns rely on these names: pk and sk are the keys, and type tells the
  // kind of an item.
  const model = createDesignerModel({
    modelName: 'shop',
    partitionKey: 'pk',
    sortKey: 'sk',
    entityTypeAttributeName: 'type',
  });
  // The changes are spread last, so they win over the base model and also over the items. The
  // model is shown before the first drawing, so that the designer finds it under its key at once.
  const store = showModel('tab', { ...model, data: items.map(newRow), ...changes });
  draw();
  // The cells that field looks up by id are those of the table, so the view is chosen before a
  // test goes on.
  await user.click(screen.getByRole('radio', { name: 'Table View' }));
  return store;
}

const text = (value: unknown) => ({ type: 'string', value });
/**
 * Looks the input up anew on each call, so it still works after a cell was drawn again. The
 * position counts rows from 0. The cast hides a null: for a cell that is not on the screen, a test
 * fails at the first use of the result.
 */
const field = (attribute: string, position = 0) =>
  document.getElementById(`input-${attribute}-${position}`) as HTMLInputElement;

/**
 * Replaces the text of a cell in the first row and confirms it with Enter.
 */
async function type(attribute: string, typed: string): Promise<void> {
  await user.clear(field(attribute));
  // For user-event an opening brace starts the name of a key, and a doubled one stands for itself.
  // So ORDER#${id} is sent as ORDER#${{id} and arrives as it was meant, while the {Enter} added
  // behind it stays a key.
  await user.type(field(attribute), `${typed.replaceAll('{', '{{')}{Enter}`);
}

test('a model that cannot be drawn leads back to all others', async () => {
  // React reports an error that a boundary catches on the console too, which would clutter the
  // test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  showModel('other', createDesignerModel({ modelName: 'good', partitionKey: 'pk', entityTypeAttributeName: 'type' }));
  const broken = createDesignerModel({ modelName: 'broken', partitionKey: 'pk', entityTypeAttributeName: 'type' });
  // The empty list of indexes is what makes the drawing fail. The model "good" is stored under
  // another key and has to stay reachable.
  showModel('tab', { ...broken, indexes: [] });
  draw();
  expect(screen.getByRole('alert').textContent).toContain('Single-Table Designer crashed!');
  await user.click(screen.getByRole('button', { name: 'Reload designer' }));
  await user.click(screen.getByRole('button', { name: 'Import model good' }));
  expect(screen.getByRole<HTMLSelectElement>('combobox', { name: 'Active model' }).value).toBe('good');
});

test('a name that is taken costs nothing of what was typed for a new model', async () => {
  await open([{ pk: text('A'), sk: text('1') }]);
  await user.click(screen.getByRole('button', { name: 'Go back to the home screen' }));
  await user.click(screen.getByRole('button', { name: 'Create a new model' }));
  const fill = (label: RegExp, value: string) => user.type(screen.getByRole('textbox', { name: label }), value);
  await fill(/^Partition Key/, 'id');
  await fill(/^Entity Type/, 'kind');
  await fill(/^Model Name/, 'shop{Enter}');
  await screen.findByText(/^A model named "shop" already exists/);
  // The dialog must still be open with "shop" in the field: typing goes on at its end, which makes
  // "shop-2". Had the refusal emptied the form, the name would be "-2" and the other two fields
  // would be missing.
  await fill(/^Model Name/, '-2{Enter}');
  expect(listSavedModels().map(({ name }) => name)).toContain('shop-2');
});

test('a removed model can be brought back with its access patterns', async () => {
  const store = await open([{ pk: text('A'), sk: text('1') }]);
  const pattern = { name: 'all', currentIndex: 'primary', pkValue: 'A', skOperator: '=', skValue: '' } as const;
  // The query is stored apart from the model, so bringing back the model alone would not satisfy
  // the last check.
  saveModelQuery('shop', { ...pattern, filterExpressions: [] });
  await user.click(screen.getByRole('button', { name: 'Go back to the home screen' }));
  await user.click(screen.getByRole('button', { name: 'Remove model shop' }));
  expect(listSavedModels()).toEqual([]);
  await user.click(await screen.findByRole('button', { name: 'Bring it back' }));
  expect(listSavedModels().map(({ state }) => state)).toEqual([store.model]);
  expect(loadModelQueries('shop')).toMatchObject([pattern]);
});

test('an attribute is edited under its own name, whatever that looks like', async () => {
  // The neighbour is called b on purpose: code that joined or cut names at "##" could write to
  // that cell instead.
  const store = await open([{ pk: text('A'), sk: text('1'), 'a##b': text('old'), b: text('other') }]);
  await type('a##b', 'new');
  expect(store.model.data[0]).toMatchObject({ 'a##b': text('new'), b: text('other') });
});

test('what is being typed is kept when the page goes', async () => {
  await open([{ pk: text('A'), sk: text('1'), note: text('old') }]);
  await user.type(field('note'), 'er');
  // Nothing was confirmed with Enter and nothing is awaited after the event, so the text has to
  // reach the saved model while the event is handled.
  fireEvent(window, new Event('pagehide'));
  expect(listSavedModels()[0]?.state.data[0]).toMatchObject({ note: text('older') });
});

test('a text that does not fit its type changes nothing and says why', async () => {
  const store = await open([
    { pk: text('A'), sk: text('1'), size: { type: 'number', value: 5 }, photo: { type: 'binary', value: 'AAAA' } },
  ]);
  // Kept to compare by identity: a refused text must not even lead to a new model with equal
  // content.
  const before = store.model;
  await type('size', '12a');
  await screen.findByText('Number attributes need a numeric value.');
  // Base64 comes in groups of four characters, so three letters are refused where AAAA is
  // accepted.
  await type('photo', 'abc');
  await screen.findByText('Binary attributes hold base64 text.');
  expect(store.model).toBe(before);

  // This is beyond what a JavaScript number holds exactly; it would come back as
  // 12345678901234567000. The digits survive only if the value is not turned into such a number.
  await type('size', '12345678901234567890');
  expect(field('size').value).toBe('12345678901234567890');
});

test('Escape gives a cell its text back, and an emptied one keeps its type', async () => {
  const store = await open([{ pk: text('A'), sk: text('1'), size: { type: 'number', value: 5 } }]);
  // The 7 makes the text 57 for a moment, and Escape drops it.
  await user.type(field('size'), '7{Escape}');
  expect(field('size').value).toBe('5');
  await user.clear(field('size'));
  await user.keyboard('{Enter}');
  // The comparison ignores keys that are undefined, so a cell with an undefined value passes as
  // well. What counts is that the type is still number.
  expect(store.model.data[0]?.size).toEqual({ type: 'number' });
});

test('typing after Tab replaces a text, also one that a template makes', async () => {
  const store = await open([
    { pk: text('A'), sk: { type: 'string', value: 'U#1', template: 'U#${id}' }, id: text('1') },
  ]);
  await user.click(field('pk'));
  // Tab must select the whole text of the next cell, or X would be added to the template. The
  // expected cell has no template, so typing a plain text also ends the link to id.
  await user.keyboard('{Tab}X{Tab}');
  expect(store.model.data[0]?.sk).toEqual(text('X'));
});

test('a text stays when the designer goes away while the user types, and so does the view', async () => {
  const store = await open([{ pk: text('A'), sk: text('1'), size: { type: 'number', value: 5 } }]);
  await user.type(field('size'), '7');
  // Takes the designer off the page without Enter or a click elsewhere, so the 7 behind the 5 has
  // to be stored during the removal, and as the number 57.
  cleanup();
  expect(store.model.data[0]?.size).toEqual({ type: 'number', value: 57 });
  draw();
  // The lookup throws when no such radio is checked, so it needs no expect around it.
  screen.getByRole('radio', { name: 'Table View', checked: true });
});

test('a template typed for one item is offered to the others of its kind', async () => {
  const order = (id: string) => ({ pk: text('A'), sk: text(id), type: text('order'), id: text(id) });
  // The third item has no entity type. It must keep its sort key 3, while the two orders get
  // theirs from the template and their own id.
  const store = await open([order('1'), order('2'), { pk: text('A'), sk: text('3'), id: text('3') }]);
  await type('sk', 'ORDER#${id}');
  await user.click(await screen.findByRole('button', { name: 'Yes, Update' }));
  expect(store.model.data.map(({ sk }) => (sk as { value: string }).value)).toEqual(['ORDER#1', 'ORDER#2', '3']);
});

test('an item that joins an entity type gets its attributes and keeps its own values', async () => {
  const store = await open([
    { pk: text('A'), sk: text('1'), type: text('new'), color: text('red') },
    { pk: text('B'), sk: text('2'), type: text('order'), total: { type: 'number', value: 5 }, color: text('blue') },
  ]);
  await type('type', 'order');
  await user.click(await screen.findByRole('button', { name: 'Yes, populate' }));
  // The first item has a color already, so it stays red and does not take the blue of the other
  // order. For total only the presence is checked, not the value.
  expect(store.model.data[0]).toMatchObject({ pk: text('A'), sk: text('1'), type: text('order'), color: text('red') });
  expect(store.model.data[0]).toHaveProperty('total');
});

test('an item edited as JSON keeps its types, and a syntax that would lose some is refused', async () => {
  const store = await open([
    { pk: text('A'), sk: text('1'), tags: { type: 'stringSet', value: ['x'] }, created: text('by hand') },
    { pk: text('B'), sk: text('1'), id: { type: 'number', value: '12345678901234567890' }, created: text('by hand') },
  ]);
  await user.click(screen.getByRole('radio', { name: 'Raw JSON view' }));
  // One button for each item, in the order of the rows.
  const [withSet, withLongNumber] = screen.getAllByRole('button', { name: 'Edit other attributes' });
  // A function, because the checkbox belongs to a dialog that is closed and opened again in
  // between.
  const syntax = () => screen.getByRole('checkbox', { name: 'Use DynamoDB JSON syntax' });

  await user.click(withSet!);
  await user.click(syntax());
  expect(screen.getByRole('alert').textContent).toContain('"tags" holds a set or binary value');
  // The refusal concerns the change of syntax only; the text is still a valid item and can be
  // saved.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Save' }).disabled).toBe(false);
  await user.click(screen.getByRole('button', { name: 'Close Other Attributes' }));
  // The dialog may leave the page later than the click, and the next lookups could then find two
  // of them.
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());

  const before = store.model;
  await user.click(withLongNumber!);
  // Switching to plain JSON and back must keep all twenty digits. Saving then changes nothing, so
  // the store holds the very same model.
  await user.click(syntax());
  await user.click(syntax());
  await user.click(screen.getByRole('button', { name: 'Save' }));
  expect(store.model).toBe(before);

  await user.click(withLongNumber!);
  // An empty object removes nothing. The message names what was shown and is now missing, without
  // the keys pk and sk, which this editor does not show.
  fireEvent.change(screen.getByRole('textbox', { name: 'Other Attributes' }), { target: { value: '{}' } });
  await user.click(screen.getByRole('button', { name: 'Save' }));
  await screen.findByText(/^Still in the item: "id", "created"\./);
});

test('a new attribute is added under the name that the user finishes, and no other', async () => {
  const store = await open([
    { pk: text('A'), sk: text('1') },
    { pk: text('B'), sk: text('2'), color: text('red') },
  ]);
  const add = () => user.click(screen.getByRole('button', { name: 'Add attribute to all items' }));
  await add();
  await user.keyboard('wrong{Escape}');
  await add();
  // It would take the rows' own names away.
  await user.keyboard('__id{Enter}');
  await screen.findByText('The designer itself needs the name "__id".');
  await add();
  await user.keyboard('size{Enter}');
  // The exact lists of names prove three things at once: "wrong" was dropped, "__id" was refused,
  // and size came last in both items without moving another attribute.
  expect(store.model.data.map(row => Object.keys(row))).toEqual([
    ['pk', 'sk', '__id', 'size'],
    ['pk', 'sk', 'color', '__id', 'size'],
  ]);
});

test('an index can still be selected when all of its keys are hidden', async () => {
  const index = { hash: 'pk', sort: 'sk', isSelected: true };
  // The only key of byStatus is the hidden column status, so no visible column is left that could
  // carry its button.
  const store = await open([{ pk: text('A'), sk: text('1'), status: text('new') }], {
    indexes: [
      { ...index, name: 'primary' },
      { name: 'byStatus', hash: 'status', isSelected: false },
    ],
    excludedColumns: ['status'],
  });
  await user.click(screen.getByRole('button', { name: 'Select index byStatus' }));
  expect(store.model.indexes[1]?.isSelected).toBe(true);
});

test('an imported model shows all of its items, whatever was looked for in the one before', async () => {
  const store = await open([{ pk: text('A'), sk: text('1') }]);
  await user.click(screen.getByRole('radio', { name: 'Query Mode' }));
  await user.type(screen.getByRole('combobox', { name: 'Partition key value' }), 'A');
  // The store changes outside of a user action, so act makes React finish drawing before the
  // check. Were the search for A still in force, the item with B would be filtered out and field
  // would find nothing.
  act(() => void showModel('tab', { ...store.model, data: [newRow({ pk: text('B'), sk: text('1') })] }));
  expect(field('pk').value).toBe('B');
});
