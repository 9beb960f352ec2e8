/*
 * Checks where pasted text ends up: in the focused editor first, else in a text field, else
 * nowhere. Editors are reduced to the two methods that the paste code calls. The last test runs
 * the installed command with a clipboard reader that succeeds, fails and finds nothing.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { installEditorClipboardPaste, pasteIntoFocusedEditor } from './editorPaste';
import type { EditorLibrary } from './loadEditorLibrary';

/**
 * The result `true` is passed on as the answer of `pasteIntoFocusedEditor`. Clearing the mocks
 * between tests forgets the calls but keeps this result.
 */
const insertText = vi.fn(() => true);
// The tests' page lacks the command.
document.execCommand = insertText;

afterEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
});

function field(html: string): Element {
  document.body.innerHTML = html;
  return document.body.firstElementChild!;
}

const fakeEditor = (isFocused: boolean) => ({ hasTextFocus: () => isFocused, trigger: vi.fn() });

test('text goes into the editor that is being typed in', () => {
  const [other, focused] = [fakeEditor(false), fakeEditor(true)];
  expect(pasteIntoFocusedEditor([other, focused], 'a\nb', field('<textarea>'))).toBe(true);
  expect(focused.trigger.mock.calls).toEqual([['keyboard', 'paste', expect.objectContaining({ text: 'a\nb' })]]);
  expect([other.trigger.mock.calls.length, insertText.mock.calls.length]).toEqual([0, 0]);
});

test.each([
  { html: '<textarea>', text: 'a', isPasted: true },
  { html: '<input>', text: 'a', isPasted: true },
  { html: '<input>', text: '', isPasted: false },
  { html: '<input type="checkbox">', text: 'a', isPasted: false },
  { html: '<button>', text: 'a', isPasted: false },
])('without one, "$text" goes into $html: $isPasted', ({ html, text, isPasted }) => {
  expect(pasteIntoFocusedEditor([fakeEditor(false)], text, field(html))).toBe(isPasted);
  // A refused paste must not even try the command, since the mock would report success.
  expect(insertText.mock.calls).toEqual(isPasted ? [['insertText', false, text]] : []);
});

test('the Paste command pastes what the program reads, and nothing when that fails', async () => {
  const focused = fakeEditor(true);
  const addCommand = vi.fn();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const read = vi.fn(async (): Promise<string | undefined> => 'text');
  installEditorClipboardPaste(
    { editor: { addCommand, getEditors: () => [focused] } } as unknown as EditorLibrary,
    read,
  );
  // `addCommand` is a mock, so the test takes the command's `run` from its first argument and
  // calls it directly.
  const { run } = addCommand.mock.calls[0]![0];
  await run();
  read.mockRejectedValueOnce(new Error('Locked'));
  await run();
  // An `undefined` text is treated as empty: no paste, but no warning either, unlike the rejected
  // read before it.
  read.mockResolvedValueOnce(undefined);
  await run();
  expect(focused.trigger).toHaveBeenCalledOnce();
  expect(warn.mock.calls).toEqual([['Could not read the clipboard', new Error('Locked')]]);
});
