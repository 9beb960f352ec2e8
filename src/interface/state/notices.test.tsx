/*
 * Checks notices from the call that shows them to what the user sees and presses, and the notices
 * that tell how saving to a file ended. Each test gets a fresh fake platform and a rendered tree
 * with the toast container and a view of the error modal's state. Tests call the notice functions
 * directly, press real buttons, and read the outcome from the screen or from what the fake
 * platform was sent.
 */
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useContext } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../test/support/fakePlatform';
import { setPlatform } from '../platform';
import { checkToasts, dismissToast, showToast, ToastContainer } from '../ui';
import { ErrorModalContext, ErrorModalProvider } from './errorModal';
import { notifyError, notifyWarning, withdrawNoticeWhen } from './Notifications';
import { toastId } from './toastId';
import { useSaveResults } from './useSaveResults';

const SHOW = { type: 'SHOW_MODAL', data: {} } as const;

let fake: FakePlatform;

// The platform is set before rendering, so nothing that is drawn can meet the one of the test
// before.
beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
  render(
    <ErrorModalProvider>
      <ToastContainer />
      <Details />
    </ErrorModalProvider>,
  );
});

// Notices are shown by plain functions and not by the rendered tree, so they are dismissed here as
// well as unmounted. One left over would be found by the text queries of the next test.
afterEach(() => {
  cleanup();
  dismissToast();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Stands in for the error modal: its label is the whole state as JSON, and a press on it hides the
 * modal. Tests find it by the text "isVisible".
 */
function Details() {
  const { state, dispatch } = useContext(ErrorModalContext);
  return (
    <button type="button" onClick={() => dispatch({ type: 'HIDE_MODAL' })}>
      {JSON.stringify(state)}
    </button>
  );
}

// The first two calls agree in title, text and having details, so they share an id and make one
// notice. The third has no details, which gives it another id: two notices in all.
test('an error is told once, without secrets, and shows its details on demand', async () => {
  const error = { message: 'Refused: password=hunter2' };
  const details = () => ({ type: 'SHOW_MODAL' as const, data: { error }, params: { Limit: 1 } });
  act(() => {
    notifyError(error, 'Failed', details);
    notifyError(error, 'Failed', details);
    notifyError(error, 'Failed');
  });
  await waitFor(() => expect(screen.getAllByText(/Refused: password=\[redacted\]/)).toHaveLength(2));
  act(() => screen.getByRole('button', { name: 'Show Error Details' }).click());
  // Compared as text, so the order of the keys counts: the reducer puts `isVisible` first and
  // drops `type`.
  const shown = JSON.stringify({ isVisible: true, data: { error }, params: { Limit: 1 } });
  act(() => screen.getByText(shown).click());
  expect(screen.getByText('{"isVisible":false}')).toBeTruthy();
});

test('a double-click presses the button of a notice once: the next notice may have come to its place', async () => {
  const details = vi.fn(() => SHOW);
  act(() => notifyError('Refused', 'Failed', details));
  await userEvent.dblClick(await screen.findByRole('button', { name: 'Show Error Details' }));
  expect(details).toHaveBeenCalledOnce();
});

// In the first case a second notice with an id of its own joins the one that has the button. In
// the second, the shared subject gives the same id, so the notice stays and only its text changes.
test.each([
  { event: 'the next one has taken its place', happen: () => notifyError('Second') },
  { event: 'it has got another text', happen: () => notifyError('Second', 'Failed', () => SHOW, 'subject') },
])('a press on a notice is not taken for another when $event just before', async ({ happen }) => {
  act(() => notifyError('First', 'Failed', () => SHOW, 'subject'));
  const button = () => screen.findByRole('button', { name: 'Show Error Details' });
  // Every element reports the same box from 0 to 9, so the pointer at (5, 5) lies within whichever
  // notice is asked about.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 9, 9));
  await userEvent.pointer({ target: await button(), coords: { clientX: 5, clientY: 5 } });
  act(happen);
  await screen.findByText('Second');
  const shown = screen.getByText(/isVisible/).textContent;
  await userEvent.click(await button());
  expect(screen.getByText(/isVisible/).textContent).toBe(shown);
  // The refusal is only for a while: the press is repeated until one counts, which shows that the
  // button has not gone dead.
  await waitFor(async () => {
    await userEvent.click(await button());
    expect(screen.getByText(/isVisible/).textContent).not.toBe(shown);
  });
});

test('a press is not taken for one on a notice that has made way for a button and come under the mouse', async () => {
  const details = vi.fn(() => SHOW);
  render(<div role="dialog" ref={element => void element?.append(document.createElement('button'))} />);
  // The dialog and its button fill the right half. Whatever has a `left` style is reported at the
  // left edge, under the pointer, and the rest at the middle: with a window 1024 wide, at 512. A
  // `function` is needed here, as an arrow would not get the element as `this`.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (this: Element) {
    if (this.closest('[role=dialog]')) return new DOMRect(innerWidth / 2, 0, innerWidth / 2, innerHeight);
    const isAtLeft = this instanceof HTMLElement && this.style.left !== '';
    return new DOMRect(isAtLeft ? 0 : innerWidth / 2, 0, 9, 9);
  });
  // The mouse rests there before the notice exists, so it is the notice that comes to the mouse.
  await userEvent.pointer({ target: document.body, coords: { clientX: 5, clientY: 5 } });
  act(() => notifyError('Refused', 'Failed', details));
  await userEvent.click(await screen.findByRole('button', { name: 'Show Error Details' }));
  expect(details).not.toHaveBeenCalled();
});

test('an error waits for somebody who sees it, and then goes on time', () => {
  vi.useFakeTimers();
  const pass = (seconds: number) => act(() => vi.advanceTimersByTime(seconds * 1000));
  const isShown = () => screen.queryByText('Refused') !== null;
  act(() => notifyError('Refused'));
  // For 64 seconds nobody touches anything, and the notice stays. After the key press it outlasts
  // 5 seconds but not 10.
  for (const seconds of [4, 60]) pass(seconds);
  expect(isShown()).toBe(true);
  fireEvent.keyDown(document.body);
  pass(5);
  expect(isShown()).toBe(true);
  pass(5);
  expect(isShown()).toBe(false);
});

test('of a stack of notices the newest is shown, and the others on demand', async () => {
  const show = (text: string) => act(() => void showToast(text, { stack: 'losses' }));
  // Earlier notices of a stack stay in the document inside a hidden element, so finding their text
  // does not prove that they are seen.
  const shown = () =>
    screen
      .queryAllByText(/^Lost/)
      .filter(text => !text.closest('[hidden]'))
      .map(text => text.firstChild?.textContent);
  // Without a stack, this one stands apart: it is neither hidden by the later ones nor counted
  // among the 2 earlier notices.
  act(() => void showToast('Lost 0'));
  for (const text of ['Lost 1', 'Lost 2', 'Lost 3']) show(text);
  expect(shown()).toEqual(['Lost 0', 'Lost 3']);
  await userEvent.click(screen.getByRole('button', { name: 'Show 2 earlier notices' }));
  expect(shown()).toEqual(['Lost 0', 'Lost 1', 'Lost 2', 'Lost 3']);
  // The last close button belongs to the newest, "Lost 3". Closing it leaves the opened stack
  // open.
  await userEvent.click(screen.getAllByRole('button', { name: 'Close notification' }).at(-1)!);
  expect(shown()).toEqual(['Lost 0', 'Lost 1', 'Lost 2']);
});

test('what changes together is looked at once, when all of it is done', async () => {
  // `isTrue` is declared below, which works because the function reads it only when it is called.
  const isOver = vi.fn(() => !isTrue);
  let isTrue = true;
  const change = (...steps: boolean[]) =>
    act(async () => {
      for (const step of steps) {
        isTrue = step;
        checkToasts();
      }
    });
  act(() => notifyWarning('It waits.'));
  withdrawNoticeWhen(isOver, 'warning', 'It waits.');
  // Looked at after the first step, the notice would be over and gone. The one look comes after
  // both steps, when it is true again.
  await change(false, true);
  expect(screen.queryByText('It waits.')).toBeTruthy();
  expect(isOver).toHaveBeenCalledOnce();
  await change(false);
  expect(screen.queryByText('It waits.')).toBeNull();
});

// The fixed ids also pin the way they are made. The order of the parts counts, so a title "abc"
// without a text differs from a text "abc" without a title.
test('equal notifications have the same id', () => {
  expect(toastId('success', ['abc'])).toBe('success-1e1j8tn');
  expect(toastId('error', ['abc', undefined, false])).not.toBe(toastId('error', [undefined, 'abc', false]));
  expect(toastId('error', [undefined, 'abc', false])).toBe('error-1gyp3nj');
});

test('every save asks for its file, and only its own result is told', async () => {
  const { result } = renderHook(() => useSaveResults(fake.channelClient));
  const items = [{ pk: 'x' }];
  // The dialogs answer in this order. "/c.JSON" shows that the case of the ending does not matter,
  // and "/d.txt" is refused and sends no request. No answer is left for the last call, which ends
  // as aborted.
  const chosen = ['/a.json', '/b.csv', '/c.JSON', '/d.txt', '/e.json', '/f.py'];
  fake.saveDialogs.push(...chosen.map(filePath => ({ canceled: false, filePath })));
  await act(async () => {
    await result.current.saveAsJSON(items);
    await result.current.saveAsCSV(items, 'There are more.');
    await result.current.saveAsCSVorJSON(items);
    await result.current.saveAsCSVorJSON(items);
    await result.current.saveAsJSONDocument({ a: 1 });
    await result.current.saveText('print(1)', 'query.py');
    await result.current.saveAsCSV([]);
    await result.current.saveAsJS('cancelled');
  });
  const requests = fake.sentOn('SAVE_RESULTS_REQUEST');
  expect(requests.map(({ requestId, ...request }) => request)).toEqual([
    { fileName: '/a.json', items, format: 'json' },
    { fileName: '/b.csv', items, format: 'csv' },
    { fileName: '/c.JSON', items, format: 'json' },
    { fileName: '/e.json', contents: '{\n  "a": 1\n}\n' },
    { fileName: '/f.py', contents: 'print(1)' },
  ]);
  expect(new Set(requests.map(({ requestId }) => requestId)).size).toBe(5);
  // The last three dialogs are those of the document, the text and the script. The empty list
  // opened none, or "results" would stand here twice in a row at the end.
  expect(fake.dialogOptions.map(({ defaultPath }) => defaultPath).slice(-3)).toEqual([
    'results',
    'query.py',
    'results',
  ]);
  await screen.findByText('Export path must end in .json or .csv');
  await screen.findByText('Please select records first');
  await screen.findByText('Export aborted');

  const { requestId, fileName } = requests[0]!;
  // The first result has an id that nobody asked for and is passed over. The request for "/a.json"
  // is settled by its error, so the success that follows is not told.
  act(() => {
    fake.emit('SAVE_RESULTS_RESULT', { requestId: 'another', fileName, error: 'Not ours' });
    fake.emit('SAVE_RESULTS_RESULT', { requestId, fileName, error: 'Disk full' });
    fake.emit('SAVE_RESULTS_RESULT', { requestId, fileName, status: 'OK' });
    fake.emit('SAVE_RESULTS_RESULT', { requestId: requests[1]!.requestId, fileName: '/b.csv', status: 'OK' });
  });
  await screen.findByText('Disk full');
  expect(screen.queryByText('Not ours')).toBeNull();
  await screen.findByText('Saved 1 item to /b.csv. There are more.');
  expect(screen.queryByText(/a\.json/)).toBeNull();
});

test('a save tells how it ended when the dialog that asked for it is closed', async () => {
  const { result, unmount } = renderHook(() => useSaveResults(fake.channelClient));
  fake.saveDialogs.push({ canceled: false, filePath: '/query.py' });
  await act(() => result.current.saveText('print(1)'));
  // The hook is gone before the result comes, while the container from `beforeEach` is still there
  // to show it. Listening must therefore not end with the component.
  unmount();
  const { requestId, fileName } = fake.sentOn('SAVE_RESULTS_REQUEST')[0]!;
  act(() => void fake.emit('SAVE_RESULTS_RESULT', { requestId, fileName, error: 'The disk is full' }));
  await screen.findByText('The disk is full');
});
