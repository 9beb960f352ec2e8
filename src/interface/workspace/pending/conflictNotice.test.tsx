import { act, renderHook, screen } from '@testing-library/react';
import { type PropsWithChildren, useContext } from 'react';
import { expect, test } from 'vitest';
import { createFakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { ItemOperationsContext, ItemOperationsProvider } from '../../state/operations';
import { ToastContainer } from '../../ui';
import { notifyConflicts } from './results/notifyConflicts';

const tablePath = 'local#eu-west-1#notes';

function Page({ children }: PropsWithChildren) {
  return (
    <ItemOperationsProvider>
      {children}
      <ToastContainer />
    </ItemOperationsProvider>
  );
}

test('the notice of a conflict goes with the last of its own changes', () => {
  setPlatform(createFakePlatform());
  const { result } = renderHook(() => useContext(ItemOperationsContext.storeContext), { wrapper: Page });
  const queue = result.current;
  const notify = (...ids: string[]) =>
    act(() => {
      const writes = queue.getState().enqueued.filter(({ id }) => ids.includes(id));
      const conflicts = writes.map(write => ({
        write,
        failure: { ...write, endDate: '' },
        stored: write.id === 'c' ? undefined : { id: write.id },
        names: ['title'],
      }));
      notifyConflicts(conflicts, () => {});
    });
  const isShown = () => screen.queryByRole('button', { name: 'Save mine' }) !== null;
  for (const id of ['a', 'b', 'c', 'd'])
    queue.dispatch({ type: 'ADD', id, tablePath, operationType: 'PUT', params: { id, title: 'Mine' } });

  notify('a');
  notify('b', 'c');
  // It may only not have been loaded.
  screen.getByText(
    /the table holds something else than you saw: "title" in 2 items\. One of them was deleted there, and would come back/,
  );
  act(() => queue.dispatch({ type: 'DISCARD', id: 'a' }));
  act(() => queue.dispatch({ type: 'EXECUTE', id: 'b' }));
  expect(isShown()).toBe(true);
  act(() => queue.dispatch({ type: 'DISCARD', id: 'c' }));
  expect(isShown()).toBe(false);

  notify('d');
  expect(isShown()).toBe(true);
  act(() => queue.dispatch({ type: 'DISCARD_ALL', tablePath }));
  expect(isShown()).toBe(false);
});
