/*
 * Drives the item editor through its text, its form and its buttons, and checks what reaches
 * onSave: the edited item first, the item it was opened with second. The helper openEditor renders
 * it with defaults that a test can override, and the small finders below it look elements up anew
 * at each call, so they see the current state of the page. The notifications are mocked, which
 * lets tests check what the user is told.
 */
import { act, fireEvent, render, renderHook, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { AttributeDefinition, KeySchemaElement } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { setPlatform } from '../../platform';
import { notifyError, notifyWarning, withdrawNotice } from '../../state/Notifications';
import { useStrayText } from '../../state/strayText';
import { TabsContext } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { ItemEditor, type ItemEditorProps } from './ItemEditor';

// Vitest hoists these calls above the imports, so the editor already loads the mocked modules. The
// helper text() relies on the JSON text being a textarea.
vi.mock('../../ui/editor/CodeEditor');
vi.mock('../../state/Notifications');

const keySchema: KeySchemaElement[] = [{ AttributeName: 'id', KeyType: 'HASH' }];
const attributeDefinitions: AttributeDefinition[] = [{ AttributeName: 'id', AttributeType: 'S' }];

/** Holds something of everything that plain JSON would change. */
const item: Item = {
  id: 'O-1',
  total: 37.5,
  account: { $number: '12345678901234567890' },
  signature: { $binary: '3q2+7w==' },
  labels: { $set: ['gift', 'express'] },
  note: 'Ring twice.\r\nThen wait.',
  lines: [{ sku: 'P-1', options: {} }],
  tagLike: { $map: { $number: 'no number' } },
};

let fake: FakePlatform;
// A new platform for each test keeps opened links and command listeners from reaching the next
// one.
beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
  // jsdom has no layout: nothing scrolls, and the rows in view follow from the heights of the tree and of a row.
  Element.prototype.scrollIntoView ??= () => {};
  // With 800 pixels of height and 28 for a row, about 29 rows fit into view. Tests with longer
  // items depend on that.
  vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(800);
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(28);
});

/**
 * The returned onSave is the default mock. A test that passes its own has to check that one
 * instead.
 */
function openEditor(props: Partial<ItemEditorProps> = {}) {
  const onSave = vi.fn<ItemEditorProps['onSave']>();
  const all: ItemEditorProps = {
    data: item,
    keySchema,
    attributeDefinitions,
    isVisible: true,
    onSave,
    onClose: vi.fn(),
    ...props,
  };
  const { rerender } = render(<ItemEditor {...all} />);
  return {
    onSave,
    user: userEvent.setup(),
    // The new props are laid over the first ones and not over those of an earlier call, so props
    // that are left out return to their first values.
    show: (next: Partial<ItemEditorProps>) => rerender(<ItemEditor {...all} {...next} />),
  };
}

const text = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Item JSON' });
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const choose = (name: string) => fireEvent.click(screen.getByRole('radio', { name }));
/**
 * The text of a row is its name followed by its value, as in 0"gift", so a longer start picks one
 * of several rows with the same index. The first match wins: "total" finds total before total2.
 */
const row = (name: string) => screen.getAllByRole('treeitem').find(element => element.textContent?.startsWith(name))!;
const focused = () => document.activeElement;
const switchDynamoJson = () => fireEvent.click(screen.getByRole('switch', { name: 'DynamoDB JSON' }));

test('nothing but the edit is changed, whatever view it is made in', async () => {
  const { onSave, user, show } = openEditor();
  // Replaces the first occurrence in the raw text, which works in both notations because the
  // digits of a number look the same in each.
  const replace = (before: string, after: string) =>
    fireEvent.change(text(), { target: { value: text().value.replace(before, after) } });
  const save = () => fireEvent.click(button('Save item changes'));

  // The total goes up by one in each view, from 37.5 to 40.5, while the expected second argument
  // stays the item that was opened.
  replace('37.5', '38.5');
  save();
  expect(onSave).toHaveBeenLastCalledWith({ ...item, total: 38.5 }, item);

  switchDynamoJson();
  // In DynamoDB JSON the binary value stands under its type letter, which shows that the text was
  // really converted before the next edit.
  expect(text().value).toContain('"B": "3q2+7w=="');
  replace('38.5', '39.5');
  save();
  expect(onSave).toHaveBeenLastCalledWith({ ...item, total: 39.5 }, item);

  choose('Form View');
  act(() => row('total').focus());
  await user.keyboard('{Enter}40.5');
  // Going on to the button takes over what was typed.
  await user.click(button('Save item changes'));
  expect(onSave).toHaveBeenLastCalledWith({ ...item, total: 40.5 }, item);

  choose('JSON View');
  fireEvent.click(button('Format JSON'));
  save();
  expect(onSave).toHaveBeenLastCalledWith({ ...item, total: 40.5 }, item);

  // A number that is typed or pasted keeps its digits as well.
  show({ data: '{"id": "O-2", "n": 98765432109876543210}' });
  // The number has 20 digits, more than a JavaScript number can hold exactly, so it is expected as
  // $number in both arguments.
  save();
  const long = { id: 'O-2', n: { $number: '98765432109876543210' } };
  expect(onSave).toHaveBeenLastCalledWith(long, long);
});

test('the form works by keyboard alone', async () => {
  const { onSave, user } = openEditor({ modalless: true });
  choose('Form View');
  act(() => screen.getByRole('radio', { name: 'Form View' }).focus());
  // A single Tab leads from the choice of view to the first row.
  await user.keyboard('{Tab}');
  expect(focused()).toBe(row('id'));

  // Another entry after the third, whose exact number it begins with.
  await user.keyboard('{ArrowDown}{ArrowDown}{Tab}{Enter}total');
  // The item has a total already, so the name is refused until the 2 makes it total2.
  expect(button('Save key').disabled).toBe(true);
  await user.keyboard('2{Enter}');
  expect(focused()).toBe(row('total2'));
  // The same key once more would take the place of the new entry.
  await user.keyboard('{ArrowUp}{Tab}{Enter}total2');
  expect(button('Save key').disabled).toBe(true);
  await user.keyboard('{Escape}{ArrowDown}');
  // Its type is changed, with a look at others on the way.
  await user.keyboard('{Enter}{Alt>}{ArrowDown}{/Alt}');
  expect(focused()).toBe(screen.getByRole('combobox', { name: 'Value type' }));
  // The detour by boolean must not cost the digits: total2 is saved as the text
  // 12345678901234567890.
  await user.selectOptions(screen.getByRole('combobox', { name: 'Value type' }), 'boolean');
  await user.selectOptions(screen.getByRole('combobox', { name: 'Value type' }), 'string');
  await user.keyboard('{Enter}');
  expect(focused()).toBe(row('total2'));

  // An exact number can be edited without losing its digits, and a text without losing its line ends.
  await user.keyboard('{ArrowUp}{Enter}{End}1{Enter}');
  act(() => row('note').focus());
  await user.keyboard('{Enter}{End}!{Enter}');

  // An entry of a list is copied below it, and one is deleted.
  act(() => row('0"gift"').focus());
  await user.keyboard('{Tab}{Enter}new{Enter}');
  expect(focused()).toBe(row('1"new"'));
  // The new entry took index 1, so "express" has moved from 1 to 2. Deleting it leaves "gift" and
  // "new".
  act(() => row('2"express"').focus());
  await user.click(within(row('2"express"')).getByRole('button', { name: 'Delete value' }));
  // The first entry of an object that had none.
  act(() => row('options').focus());
  await user.click(button('Insert entry into options'));
  await user.keyboard('size{Enter}{Enter}XL{Enter}');

  // Without the modal the button is called "Save item" and not "Save item changes".
  await user.click(button('Save item'));
  expect(onSave).toHaveBeenCalledWith(
    {
      ...item,
      account: { $number: '123456789012345678901' },
      total2: '12345678901234567890',
      labels: { $set: ['gift', 'new'] },
      note: 'Ring twice.\r\nThen wait.!',
      lines: [{ sku: 'P-1', options: { size: 'XL' } }],
    },
    item,
  );
});

// Goes through two cancelled edits, a cleared key and a new entry, and expects the item to come
// out as it went in.
test('cancelling never takes an entry away, and what is not finished is not saved', async () => {
  const { onSave, user } = openEditor();
  choose('Form View');
  act(() => row('total').focus());
  await user.click(button('Edit key'));
  await user.clear(screen.getByRole('textbox', { name: 'Key' }));
  await user.keyboard('{Escape}');
  await user.click(button('Insert entry after total'));
  await user.keyboard('id');
  // The query throws when the text is missing, so it serves as a check without an expect.
  screen.getByText('Another entry has this name');
  // The new entry still has a name that is taken, so this click must not save. After the entry is
  // cancelled, the same button does.
  await user.click(button('Save item changes'));
  expect(onSave).not.toHaveBeenCalled();

  await user.click(button('Cancel key editing'));
  await user.click(button('Save item changes'));
  expect(onSave).toHaveBeenCalledWith(item, item);
});

test('what is typed for another value does not go into one that is not finished', async () => {
  const { user } = openEditor({ data: { id: 'a', price: 120, places: 19 } });
  choose('Form View');
  await user.dblClick(screen.getByText('120'));
  const price = screen.getByRole('textbox', { name: 'Value' });
  // An empty text is no number, so the editing of the price cannot be finished, and the
  // double-click on 19 opens nothing new. The 14 must then reach neither value.
  await user.clear(price);
  await user.dblClick(screen.getByText('19'));
  await user.keyboard('14{Enter}');
  expect(price).toHaveProperty('value', '');
  expect(notifyWarning).toHaveBeenCalledWith(expect.stringContaining('"14" went nowhere'), 'stray text');
});

test('a double-click means the value of its first press, also when another row has come there since', () => {
  openEditor({ data: { id: 'a', price: 24, stock: 12 } });
  choose('Form View');
  // The presses are sent one by one, because they have to land on different elements. The detail
  // is the browser's count of presses, so the second event continues the first one although it
  // hits the 12.
  fireEvent.mouseDown(screen.getByText('24'), { detail: 1 });
  fireEvent.mouseDown(screen.getByText('12'), { detail: 2 });
  fireEvent.doubleClick(screen.getByText('12'));
  expect(screen.getByRole('textbox', { name: 'Value' })).toHaveProperty('value', '24');
});

test('an entry that is not finished stays while others are looked at, however far they are', async () => {
  // Together with the id there are 61 rows of 28 pixels, 1708 in all, far more than the 800 in
  // view. The row being edited would therefore be dropped from the page if it were treated like
  // the others.
  const prices = Array.from({ length: 60 }, (_, index) => [`price ${index}`, index + 100]);
  const { user } = openEditor({ data: { id: 'a', ...Object.fromEntries(prices) } });
  choose('Form View');
  act(() => row('id').focus());
  // End leads to the last row, price 59. The comma keeps "99,90" from being a number, so the entry
  // stays open when another row is clicked.
  await user.keyboard('{End}{Enter}99,90');
  await user.click(row('id'));
  expect(screen.getByRole('textbox', { name: 'Value' })).toHaveProperty('value', '99,90');
});

test('what is typed after a new entry goes into it, also where its name puts it elsewhere', async () => {
  // JavaScript orders keys that look like whole numbers by their value. An entry added after 40
  // and named 39 thus moves up between 38 and 40, and the 7 has to follow it there.
  const { onSave, user } = openEditor({ data: { id: 'a', sizes: { 38: 3, 40: 5 } } });
  choose('Form View');
  act(() => row('40').focus());
  await user.click(button('Insert entry after 40'));
  await user.keyboard('39{Enter}{Enter}7{Enter}');
  await user.click(button('Save item changes'));
  expect(onSave).toHaveBeenCalledWith({ id: 'a', sizes: { 38: 3, 39: 7, 40: 5 } }, expect.anything());
});

test('what is typed at a null becomes a text, and at a map it changes nothing', async () => {
  const { onSave, user } = openEditor({ data: { id: 'a', remark: null, contact: { name: 'Ann' } } });
  choose('Form View');
  act(() => row('remark').focus());
  await user.keyboard('{Enter}shipped{Enter}');
  act(() => row('contact').focus());
  // A map has no text of its own to edit, so the letters typed here must leave the contact as it
  // was.
  await user.keyboard('{Enter}Smith{Enter}');
  await user.click(button('Save item changes'));
  expect(onSave).toHaveBeenCalledWith({ id: 'a', remark: 'shipped', contact: { name: 'Ann' } }, expect.anything());
});

test('what is typed at a number is there for the text that it becomes', async () => {
  const { onSave, user } = openEditor({ data: { id: 'a', code: 7 } });
  choose('Form View');
  act(() => row('code').focus());
  // "01 B" is no number and could not be saved as one. Changing the type has to take over this
  // text and not the earlier 7.
  await user.keyboard('{Enter}01 B');
  await user.selectOptions(screen.getByRole('combobox', { name: 'Value type' }), 'string');
  await user.keyboard('{Enter}');
  await user.click(button('Save item changes'));
  expect(onSave).toHaveBeenCalledWith({ id: 'a', code: '01 B' }, expect.anything());
});

test('a copied row that is pasted into the form of a new item becomes that item', async () => {
  const { onSave, user } = openEditor({ data: '{"id": ""}', isAddingNewItem: true });
  choose('Form View');
  act(() => row('id').focus());
  // The paste happens at a row and not in a text field, and it replaces the whole item: the one
  // object in the list becomes the new item.
  await user.paste('[{ "id": "b", "total": 5 }]');
  await user.click(button('Save new item'));
  expect(onSave).toHaveBeenCalledWith({ id: 'b', total: 5 }, expect.anything());
});

test('a text that is typed at a button is told once, and not again later or elsewhere', async () => {
  // The hook that notices stray text is not part of the editor, so the test has to run it itself.
  renderHook(useStrayText);
  const { user } = openEditor({ data: { id: 'a' } });
  const radio = (name: string) => screen.getByRole('radio', { name });
  await user.click(radio('Form View'));
  vi.mocked(notifyWarning).mockClear();
  // Three letters and a Shift at the same button make one notice, not three.
  await user.keyboard('new{Shift}');
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/^What you typed went/), 'stray text');
  act(() => radio('JSON View').focus());
  // A key pressed together with Control is a command and no text, so the count stays at one.
  await user.keyboard('{Control>}s{/Control}');
  expect(notifyWarning).toHaveBeenCalledOnce();
});

test('the arrows lead on while values are typed, as in the rows', async () => {
  const data = { id: 'a', lastName: 'Brunner', email: 'old', price: 5 };
  const { onSave, user } = openEditor({ data });
  choose('Form View');
  act(() => row('lastName').focus());
  // Each arrow down finishes the value and opens the one below, so the words go to lastName, email
  // and price in turn without another Enter between them.
  await user.keyboard('{Enter}Huber{ArrowDown}new{ArrowDown}7{Enter}');
  await user.click(button('Save item changes'));
  expect(onSave).toHaveBeenCalledWith({ id: 'a', lastName: 'Huber', email: 'new', price: 7 }, data);
});

test('Tab leads from one simple value to the next, and back with Shift', async () => {
  const data = { id: 'a', worker: '', address: { city: 'Ulm', floor: 2 }, tags: ['new'] };
  const { onSave, user } = openEditor({ data });
  choose('Form View');
  act(() => row('worker').focus());
  // The second Enter finishes the value, after which no field is open and "lost" has nowhere to
  // go.
  await user.keyboard('{Enter}Anna{Enter}lost{Enter}');
  expect(notifyWarning).toHaveBeenCalledWith(expect.stringMatching(/^"lost" went nowhere/), 'stray text');
  await user.dblClick(screen.getByText('"Anna"'));
  // Tab passes over the address itself and opens its city, then the floor. The floor is a number,
  // so "third" cannot be finished and the last Tab stays there.
  await user.keyboard('{Tab}Bonn{Tab}third{Tab}');
  // Neither saved nor joined by what follows, which is told.
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: 'Value' }).value).toBe('third');
  // Control and A select the refused text, so that the 3 replaces it. The next Tab opens the tag,
  // and the one after "old" finds no further value and ends on that row.
  await user.keyboard('4 {Enter}{Enter}{Control>}a{/Control}3{Tab}old{Tab}');
  expect(focused()).toBe(row('0"old"'));
  // Going back twice from the tag leads by way of the floor to the city.
  await user.keyboard('{Enter}{Shift>}{Tab}{Tab}{/Shift}Trier{Enter}');
  await user.click(button('Save item changes'));
  const edited = { id: 'a', worker: 'Anna', address: { city: 'Trier', floor: 3 }, tags: ['old'] };
  expect(onSave).toHaveBeenCalledWith(edited, data);
});

// Each row gives the attribute above the new entry, the keys that are typed and the value that is
// expected. The typed name decides whether the loaded items of the tab have a say: 12 becomes a
// number as stock and a text as label.
test.each<[what: string, above: Item, typed: string, value: unknown]>([
  ['a copy of the one above it', { price: 45 }, 'discount{Tab}{Enter}', 45],
  ['a text below an object', { sizes: { 38: 1 } }, 'phone{Tab}0171 55{Enter}', '0171 55'],
  ['a text below a switch', { solved: true }, 'gate{Tab}open{Enter}', 'open'],
  ['a set where all loaded items have one', { price: 45 }, 'tags{Tab}fragile{Enter}', { $set: ['fragile'] }],
  ['a set also without a way to the value', { price: 45 }, 'tags{Enter}fragile{Enter}', { $set: ['fragile'] }],
  ['a number where all loaded items have one', { sku: 'COF' }, 'stock{Tab}12{Enter}', 12],
  ['a text where all loaded items have one', { price: 45 }, 'label{Enter}{Enter}12{Enter}', '12'],
])('a new entry begins as %s', async (_what, above, typed, value) => {
  // The second item has null as its stock and the third has nothing at all. Neither keeps the
  // stock from counting as a number.
  const tab = {
    key: 'tab',
    data: { Items: [{ stock: 3, label: 'new', tags: { $set: ['a', 'b'] } }, { stock: null }, {}] },
  };
  // The reducer returns its state unchanged, as the editor only needs to read the loaded items
  // here.
  const tabs = createStore((state: object) => state, { tabs: [tab], selectedTabKey: 'tab' });
  const onSave = vi.fn();
  const user = userEvent.setup();
  render(
    <TabsContext.storeContext value={tabs as never}>
      <ItemEditor data={{ id: 'a', ...above }} isVisible onSave={onSave} onClose={() => {}} />
    </TabsContext.storeContext>,
  );
  choose('Form View');
  const [name = ''] = Object.keys(above);
  act(() => row(name).focus());
  await user.click(button(`Insert entry after ${name}`));
  await user.keyboard(typed);
  await user.click(button('Save item changes'));
  // The name of the new attribute is what was typed before the first key in braces:
  // "stock{Tab}12{Enter}" gives stock.
  expect(onSave).toHaveBeenCalledWith({ id: 'a', ...above, [typed.split('{')[0]!]: value }, expect.anything());
});

test('Escape takes back an entry that was only just added, and nothing is left to discard', async () => {
  const onClose = vi.fn();
  const { user } = openEditor({ data: { id: 'a', lines: ['first'], sizes: { $set: [38] } }, onClose });
  choose('Form View');
  // The three rows stand for a list, a set and an object. In the last one an entry has a name
  // first, so Escape is pressed at its value, after the name was accepted.
  for (const name of ['0"first"', '038', 'id']) {
    act(() => row(name).focus());
    await user.click(within(row(name)).getByRole('button', { name: /^Insert entry after/ }));
    await user.keyboard(name === 'id' ? 'name{Tab}{Escape}' : '{Escape}');
    expect(focused()).toBe(row(name));
  }
  // The five rows are id, lines with its one entry and sizes with its one entry.
  expect(screen.getAllByRole('treeitem')).toHaveLength(5);
  // With nothing left changed, this Escape closes the editor at once and asks no question.
  await user.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('a double click deletes one entry, and not the next one as well', async () => {
  const { onSave, user } = openEditor({ data: { id: 'a', lines: ['first', 'second', 'third'] } });
  choose('Form View');
  act(() => row('0').focus());
  // After the first click the next entry moves up to index 0. The second click must not take that
  // one as well, so "second" and "third" remain.
  await user.dblClick(button('Delete value'));
  await user.click(button('Save item changes'));
  expect(onSave).toHaveBeenCalledWith({ id: 'a', lines: ['second', 'third'] }, expect.anything());
});

test('an item can lose all its attributes and get new ones', async () => {
  const { onSave, user } = openEditor({ data: { id: 'a' } });
  choose('Form View');
  act(() => row('id').focus());
  await user.click(button('Delete value'));
  // An item without its key attribute cannot be saved, so the button stays disabled until the new
  // id has a value.
  expect(button('Save item changes').disabled).toBe(true);
  await user.click(button('Add attribute'));
  await user.keyboard('id{Enter}{Enter}b{Enter}');
  await user.click(button('Save item changes'));
  expect(onSave).toHaveBeenCalledWith({ id: 'b' }, { id: 'a' });
});

test('what is wrong is listed, and keeps the item from being saved', () => {
  const { onSave } = openEditor({ data: '{"id": ""}', isAddingNewItem: true, saveError: 'Try again.' });
  const alert = () => screen.getByRole('alert').textContent;
  // The problem of the item comes first and the error of the last save follows in the same alert.
  expect(alert()).toBe('Key attribute "id" cannot be an empty string! Try again.');
  expect(button('Save new item').disabled).toBe(true);

  fireEvent.change(text(), { target: { value: '{"id": "a"' } });
  expect(alert()).toBe('Invalid JSON file Try again.');
  expect(screen.getByRole<HTMLButtonElement>('radio', { name: 'Form View' }).disabled).toBe(true);
  expect(button('Format JSON').disabled).toBe(true);
  // The key for saving has to respect the invalid text just as the disabled button does.
  fireEvent.keyDown(text(), { key: 'Enter', ctrlKey: true });
  expect(onSave).not.toHaveBeenCalled();

  fireEvent.change(text(), { target: { value: '{"id": "a"}' } });
  // The error of the last save is still shown, but it does not keep the button disabled.
  expect(alert()).toBe('Try again.');
  fireEvent.click(button('Save new item'));
  expect(onSave).toHaveBeenCalledWith({ id: 'a' }, { id: '' });
});

test('what kept an item from being saved is said as long as it does', async () => {
  const { user } = openEditor({ data: { id: 'a' } });
  vi.mocked(withdrawNotice).mockClear();
  // A lone brace is invalid, so the notice has to stand. It is withdrawn when the text becomes an
  // item again.
  fireEvent.change(text(), { target: { value: '{' } });
  expect(withdrawNotice).not.toHaveBeenCalled();
  fireEvent.change(text(), { target: { value: '{"id": "b"}' } });
  expect(withdrawNotice).toHaveBeenCalledExactlyOnceWith('error', 'unfit item');

  choose('Form View');
  await user.dblClick(within(row('id')).getByText('"b"'));
  vi.mocked(withdrawNotice).mockClear();
  // The value opened by the double-click is not finished, so the change of view is refused with a
  // warning. Its text is kept in told, because the warning is withdrawn by that same text.
  choose('JSON View');
  const told = vi.mocked(notifyWarning).mock.lastCall![0];
  expect(told).toMatch(/^Finish or cancel the entry/);
  await user.keyboard('{Escape}');
  expect(withdrawNotice).toHaveBeenCalledExactlyOnceWith('warning', told);
});

test('a copied row, which is a list of one item, can be pasted as a new item', () => {
  const { onSave } = openEditor({ data: '{"id": ""}', isAddingNewItem: true });
  // JSON.stringify wraps the item in a list of one, which the editor unwraps. With two objects it
  // could not tell which is meant, and the list below is refused.
  fireEvent.change(text(), { target: { value: JSON.stringify([{ ...item, id: 'O-2' }]) } });
  fireEvent.click(button('Save new item'));
  expect(onSave).toHaveBeenCalledWith({ ...item, id: 'O-2' }, { id: '' });

  fireEvent.change(text(), { target: { value: '[{"id": "a"}, {"id": "b"}]' } });
  expect(screen.getByRole('alert').textContent).toBe('Item must be a JSON object');
});

test('an item without DynamoDB JSON keeps its text', () => {
  // The item has no id, so the key schema is empty to keep a missing key from getting in the way.
  // The empty set is what makes the conversion fail.
  openEditor({ data: '{"s": {"$set": []}}', keySchema: [] });
  switchDynamoJson();
  expect(notifyError).toHaveBeenLastCalledWith('Could not convert to DynamoDB JSON. DynamoDB sets cannot be empty.');
  expect(text().value).toBe('{"s": {"$set": []}}');
  expect(screen.getByRole<HTMLInputElement>('switch', { name: 'DynamoDB JSON' }).checked).toBe(false);
});

test('only another item, or another opening, ends what was typed', () => {
  const { show } = openEditor();
  const typed = '{"id": "typed"}';
  fireEvent.change(text(), { target: { value: typed } });
  // This is a new object with the same content. Comparing by reference would take it for another
  // item and lose the typed text.
  show({ data: { ...item } });
  expect(text().value).toBe(typed);
  show({ isVisible: false });
  show({ isVisible: true });
  expect(JSON.parse(text().value)).toEqual(item);
});

test('what was typed is thrown away only when the user says so', () => {
  const onClose = vi.fn();
  const { onSave } = openEditor({ onClose });
  const before = text().value;
  // A space is added and taken away again, which leaves nothing to discard, so Escape closes
  // without a question.
  for (const value of [`${before} `, before]) fireEvent.change(text(), { target: { value } });
  fireEvent.keyDown(text(), { key: 'Escape' });
  expect(onClose).toHaveBeenCalledOnce();
  onClose.mockClear();

  fireEvent.change(text(), { target: { value: '{"id": "typed"}' } });
  // This time the text differs, so Escape brings up the question and onClose has to wait for the
  // answer.
  fireEvent.keyDown(text(), { key: 'Escape' });
  // Keys that save mean the question now, which has nothing to save.
  act(() => fake.emit('UI/SAVE_CHANGES'));
  expect(onSave).not.toHaveBeenCalled();
  fireEvent.click(button('Keep Editing'));
  // The same command saves again once the question is answered.
  act(() => fake.emit('UI/SAVE_CHANGES'));
  expect(onSave).toHaveBeenCalledWith({ id: 'typed' }, item);

  fireEvent.click(button('Close Edit Item'));
  expect(onClose).not.toHaveBeenCalled();
  fireEvent.click(button('Discard'));
  expect(onClose).toHaveBeenCalledOnce();
});

test('only web addresses are links, and they open outside', async () => {
  // The first entry is the one that may become a link. The others have another scheme or a space
  // inside and must stay plain text.
  const links = ['https://example.com/a?b=1', 'javascript:alert(1)', 'file:///etc/passwd', 'https://two words'];
  openEditor({ data: { id: 'a', links } });
  choose('Form View');
  fireEvent.click(within(row('0')).getByRole('link'));
  expect(screen.getAllByRole('link')).toHaveLength(1);
  expect(fake.opened).toEqual(['https://example.com/a?b=1']);
});

test('the switch of a value switches it, and a double click does so once', async () => {
  const { onSave, user } = openEditor({ data: { id: 'a', push: false } });
  choose('Form View');
  // Switching at both clicks would end at false again, so the saved true shows that the second one
  // was ignored.
  await user.dblClick(screen.getByRole('switch', { name: 'Switch value' }));
  act(() => fake.emit('UI/SAVE_CHANGES'));
  expect(onSave).toHaveBeenCalledWith({ id: 'a', push: true }, { id: 'a', push: false });
});
