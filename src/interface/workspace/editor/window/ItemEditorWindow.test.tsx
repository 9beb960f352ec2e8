/*
 * Plays the main window by hand around a rendered editor window. The setup answers `EDITOR_READY`
 * with `data`, after which a test changes the text, presses the button, reads the request from
 * `SAVE_ITEM` and emits an outcome. An outcome counts only with the `requestId` of the request it
 * answers, so tests take the id from `saves()`. Timers are fake, which lets the wait for an answer
 * pass at once.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../../test/support/fakePlatform';
import type { EditorData, SaveItemOutcome } from '../../../../shared/protocol/windows';
import { setPlatform } from '../../../platform';
import { ItemEditorWindow } from './ItemEditorWindow';

vi.mock('../../../ui/editor/CodeEditor');

const data: EditorData = {
  tablePath: 'work#eu-west-1#orders',
  tabKey: 'tab-7',
  item: '{"id": 1, "date": "May", "total": 12345678901234567890}',
  keySchema: [
    { AttributeName: 'id', KeyType: 'HASH' },
    { AttributeName: 'date', KeyType: 'RANGE' },
  ],
  attributeDefinitions: [],
  opened: { at: 5, isWhole: true },
};
/**
 * 12345678901234567890 is beyond the integers that a JavaScript number holds exactly, so the
 * parsed item carries its digits as a string.
 */
const loaded = { id: 1, date: 'May', total: { $number: '12345678901234567890' } };

let fake: FakePlatform;
beforeEach(() => {
  vi.useFakeTimers();
  fake = createFakePlatform();
  setPlatform(fake);
  // Has to be in place before `render`, because the window sends `EDITOR_READY` from an effect on
  // mounting.
  fake.onSend('EDITOR_READY', () => fake.emit('SET_DATA', data));
  vi.stubGlobal(
    'confirm',
    vi.fn(() => true),
  );
  render(<ItemEditorWindow />);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Replaces the first match only. An empty `before` matches at the start, so `edit('', '{')` puts a
 * removed brace back.
 */
const edit = (before: string, after: string) => {
  const text = screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Item JSON' });
  fireEvent.change(text, { target: { value: text.value.replace(before, after) } });
};
/**
 * Matches "Saving…" too, so a second click reaches the button while a save is under way.
 */
const save = () => fireEvent.click(screen.getByRole('button', { name: /^Sav/ }));
const saves = () => fake.sentOn('SAVE_ITEM');
const answer = (outcome: SaveItemOutcome) => act(() => fake.emit('SAVE_ITEM_RESULT', outcome));
const problem = () => screen.queryByRole('alert')?.textContent;

test('an edited item goes to the main window with the item that was opened', () => {
  expect(document.title).toBe('Edit Item (orders)');
  edit('"total"', '"sum"');
  save();
  const { total, ...others } = loaded;
  expect(saves()).toEqual([
    {
      params: { ...others, sum: total },
      orgItem: loaded,
      opened: data.opened,
      tablePath: data.tablePath,
      tabKey: 'tab-7',
      keySchema: data.keySchema,
      requestId: expect.any(String),
    },
  ]);
  expect(confirm).not.toHaveBeenCalled();
});

test('there is one save at a time, and only its own answer ends it', () => {
  save();
  save();
  expect(saves()).toHaveLength(1);
  // A foreign id leaves the save pending, and the button still says so.
  answer({ requestId: 'another', success: false, error: 'Not for us' });
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Saving…' }).disabled).toBe(true);
  answer({ requestId: saves()[0]!.requestId!, success: false });
  expect(problem()).toBe('Saving the item failed.');

  save();
  expect(problem()).toBeUndefined();
  act(() => vi.advanceTimersByTime(15_000));
  expect(problem()).toMatch(/^The main Sorvanta window did not confirm the save\./);
  save();
  const ids = saves().map(({ requestId }) => requestId);
  expect(new Set(ids).size).toBe(3);
  // The first timer is over, and the second one runs its full time.
  act(() => vi.advanceTimersByTime(14_999));
  expect(problem()).toBeUndefined();
});

/**
 * `dispatchEvent` returns false once a listener has prevented the default, which is how a page
 * makes the browser ask.
 */
const isAsking = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));

test('the window asks before it goes with changes that the main window has not taken', () => {
  expect(isAsking()).toBe(false);
  edit('{', '');
  expect(isAsking(), 'also with a text that is no item').toBe(true);
  edit('', '{');
  edit('May', 'May 1');
  expect(isAsking()).toBe(true);
  save();
  answer({ requestId: saves()[0]!.requestId!, success: false });
  expect(isAsking()).toBe(true);
  save();
  // The text becomes "on May 1" after "May 1" was sent. The success covers only what was sent, so
  // the window still has something to lose.
  edit('May', 'on May');
  answer({ requestId: saves()[1]!.requestId!, success: true });
  expect(isAsking()).toBe(true);
  save();
  answer({ requestId: saves()[2]!.requestId!, success: true });
  expect(isAsking()).toBe(false);
});

// The first case changes only the type, from 1 to "1", which is another key. The second also swaps
// the members, yet the question names them in the order of the key schema.
test.each<[before: string, after: string, question: RegExp]>([
  ['"id": 1', '"id": "1"', /^You changed the key attribute "id"\.\n\nDynamoDB cannot rename keys/],
  ['"id": 1, "date": "May"', '"date": "June", "id": 2', /^You changed the key attributes "id", "date"\./],
])('%s to %s is saved only when the user agrees', (before, after, question) => {
  // Refuses once. The second save gets the stub's usual true and goes through.
  vi.mocked(confirm).mockReturnValueOnce(false);
  edit(before, after);
  save();
  expect(confirm).toHaveBeenCalledWith(expect.stringMatching(question));
  expect(saves()).toEqual([]);
  expect(isAsking()).toBe(true);
  save();
  expect(saves()).toHaveLength(1);
});
