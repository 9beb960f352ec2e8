/*
 * Tests the notice that appears when queued writes meet other values in the table. Each test puts
 * writes into the real queue store, builds conflicts from what the queue then holds, and hands
 * them to `notifyConflicts`. What follows is read from the drawn toast, or from the state of the
 * comparison, while further dispatches settle the writes.
 */
import { act, renderHook, screen } from '@testing-library/react';
import { type PropsWithChildren, useContext } from 'react';
import { expect, test } from 'vitest';
import { createFakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { ErrorModalContext, ErrorModalProvider } from '../../state/errorModal';
import { ItemOperationsContext, ItemOperationsProvider } from '../../state/operations';
import { ToastContainer } from '../../ui';
import { notifyConflicts } from './notices/notifyConflicts';

const tablePath = 'local#eu-west-1#notes';

/**
 * The toasts are drawn inside the same providers that the hooks read from, so the notice and the
 * test share one queue and one comparison.
 */
function Page({ children }: PropsWithChildren) {
  return (
    <ItemOperationsProvider>
      <ErrorModalProvider>
        {children}
        <ToastContainer />
      </ErrorModalProvider>
    </ItemOperationsProvider>
  );
}

function useStores() {
  const queue = useContext(ItemOperationsContext.storeContext);
  return { queue, comparison: useContext(ErrorModalContext).state };
}

test('the notice of a conflict shows two long texts where they differ, and settles them together with its comparison', () => {
  setPlatform(createFakePlatform());
  const { result } = renderHook(useStores, { wrapper: Page });
  // The shared start is long enough to be cut: the notice keeps the last 20 characters before the
  // difference, "econd floor, who is ", and puts an ellipsis before them.
  const start = 'The parcel is still with the neighbour of the second floor, who is ';
  const params = { id: 'a', text: `${start}out.` };
  act(() => result.current.queue.dispatch({ type: 'ADD', id: 'long', tablePath, operationType: 'PUT', params }));
  const write = result.current.queue.getState().enqueued[0]!;
  const conflict = { write, failure: { ...write, endDate: '' }, stored: { id: 'a', text: `${start}ill.` } };
  act(() => notifyConflicts([{ ...conflict, names: ['text'] }], () => {}));
  screen.getByText(/The table holds "…econd floor, who is ill\.", yours is "…econd floor, who is out\."/);
  // The order matters: the first button opens the comparison, and the second has to close it again
  // while it settles the conflict.
  for (const [name, isOpen] of [
    ['Compare', true],
    ['Save mine', false],
  ] as const) {
    act(() => screen.getByRole('button', { name }).click());
    expect(result.current.comparison.isVisible).toBe(isOpen);
  }
});

test('the notice of a conflict in a list shows what each of both has changed there', () => {
  setPlatform(createFakePlatform());
  const { result } = renderHook(useStores, { wrapper: Page });
  // Makes 42 numbers, with 40 zeros between the two that matter, so that both ends do not fit into
  // one excerpt.
  const lines = (first: number, last: number) => [first, ...Array(40).fill(0), last];
  const params = { id: 'a', lines: lines(1, 5) };
  act(() => result.current.queue.dispatch({ type: 'ADD', id: 'list', tablePath, operationType: 'PUT', params }));
  const write = result.current.queue.getState().enqueued[0]!;
  // Seen was 1 … 2. The table now holds 7 … 2 and the write 1 … 5, so the excerpt of the table has
  // to show the start of the list and that of the write its end.
  const conflict = { write, failure: { ...write, endDate: '' }, seen: { id: 'a', lines: lines(1, 2) } };
  act(() => notifyConflicts([{ ...conflict, stored: { id: 'a', lines: lines(7, 2) }, names: ['lines'] }], () => {}));
  screen.getByText(/The table holds "\[7,0,.*…", yours is "….*0,5\]"/);
});

test('the notice of a conflict goes with the last of its own changes', () => {
  setPlatform(createFakePlatform());
  const { result } = renderHook(() => useContext(ItemOperationsContext.storeContext), { wrapper: Page });
  const queue = result.current;
  // Takes the writes from the queue by their ids, so they must have been added before. Here `c`
  // stands for an item that is gone from the table, and `d` for one with two conflicting
  // attributes.
  const notify = (...ids: string[]) =>
    act(() => {
      const writes = queue.getState().enqueued.filter(({ id }) => ids.includes(id));
      const conflicts = writes.map(write => ({
        write,
        failure: { ...write, endDate: '' },
        stored: write.id === 'c' ? undefined : { id: write.id },
        names: write.id === 'd' ? ['title', 'body'] : ['title'],
      }));
      notifyConflicts(conflicts, () => {});
    });
  // Matches the button for one item as well as the one for several. It would throw if two notices
  // with such a button were up at once.
  const isShown = () => screen.queryByRole('button', { name: /^Save mine/ }) !== null;
  for (const id of ['a', 'b', 'c', 'd'])
    queue.dispatch({ type: 'ADD', id, tablePath, operationType: 'PUT', params: { id, title: 'Mine', body: 'Mine' } });

  notify('a');
  // The text counts `b` and `c` only, though `a` is still queued: a notice speaks of its own
  // changes.
  notify('b', 'c');
  // It may only not have been loaded.
  screen.getByText(
    /None of your changes of 2 items was saved: the table holds something else than you saw in "title"\. One of them was deleted there, and would come back/,
  );
  screen.getByRole('button', { name: 'Save mine in all items' });
  act(() => queue.dispatch({ type: 'DISCARD', id: 'a' }));
  // A write that is started leaves the notice just as a discarded one does. Only `c` remains, so
  // the button speaks of a single item again.
  act(() => queue.dispatch({ type: 'EXECUTE', id: 'b' }));
  screen.getByRole('button', { name: 'Save mine' });
  act(() => queue.dispatch({ type: 'DISCARD', id: 'c' }));
  expect(isShown()).toBe(false);

  // The conflicts of `d` and `e` do not name the same attributes, so the notice speaks of
  // attributes in general instead of listing them.
  queue.dispatch({ type: 'ADD', id: 'e', tablePath, operationType: 'PUT', params: { id: 'e', title: 'Mine' } });
  notify('d', 'e');
  screen.getByText(/something else than you saw in attributes that you changed\./);
  // Dropping all writes of the table at once has to take the notice away too.
  act(() => queue.dispatch({ type: 'DISCARD_ALL', tablePath }));
  expect(isShown()).toBe(false);
});
