/*
 * Mounts the hook twice with the same result and looks at what the history store holds afterwards.
 */
import { renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { PartiqlResult } from '../../state/tabs';
import { createItemHistoryStore, ItemHistoryContext } from '../history/ItemHistoryContext';
import { usePartiqlHistory } from './usePartiqlHistory';

test('a statement stands in the history of the table that it wrote to, once', () => {
  // The first statement names another table than the tab, the second names the tab's own, and the
  // third only reads and must leave no entry.
  const statements = ['UPDATE "copies" SET a=1 WHERE id=1', 'DELETE FROM things WHERE id=1', 'SELECT * FROM other'];
  const kinds = ['update', 'delete', 'select'] as const;
  const results = statements.map((statement, index) => ({ statement, kind: kinds[index], ok: true, durationMs: 1 }));
  const partiqlResult = { requestId: '1', response: { results }, executedAt: 1 } as PartiqlResult;
  const store = createItemHistoryStore();
  const draw = () =>
    renderHook(() => usePartiqlHistory({ tablePath: 'dev#eu-west-1#things', partiqlResult }), {
      wrapper: ({ children }) => <ItemHistoryContext value={store}>{children}</ItemHistoryContext>,
    });
  // The second mount runs the effect again with the same request, so the same ids are dispatched a
  // second time. A count of 0 further entries proves that they were not added twice.
  draw().unmount();
  draw();
  const { entries } = store.getState();
  expect(Object.entries(entries).map(([path, [entry, ...others]]) => [path, entry?.statement, others.length])).toEqual([
    ['dev#eu-west-1#copies', statements[0], 0],
    ['dev#eu-west-1#things', statements[1], 0],
  ]);
});
