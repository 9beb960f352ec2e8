/*
 * Checks how rows of a table are shown while writes to them wait or are being answered. The first
 * test lays waiting updates over a large array and watches which rows are read and which objects
 * are reused. The others share four small items and two deletions of one batch: the table of cases
 * feeds them to SteadyRows directly, and the last test goes through the hook with a queue store.
 * Both rest on a state in which one deletion is answered and the other is not.
 */
import { act, renderHook } from '@testing-library/react';
import { createElement, type PropsWithChildren } from 'react';
import { expect, test, vi } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import type { Item } from '../../../../shared/values';
import { ItemOperationsContext, type ItemOperationsState, makeItemOperation } from '../../../state/operations';
import { createStore } from '../../../utils/createStore';
import { RowChanges } from './RowChanges';
import { ShownRows } from './ShownRows';
import { SteadyRows } from './SteadyRows';
import { useShownRows } from './useShownRows';

const NOTES = 'dev#eu-west-1#notes';
const KeySchema = [{ AttributeName: 'id', KeyType: 'HASH' as const }];
const items = Array.from({ length: 100_000 }, (_, id): Item => ({ id, title: 'Title' }));
const update = (id: number, title: string) =>
  makeItemOperation(NOTES, 'UPDATE', { id }, `${id}`, {
    UpdateExpression: 'SET title = :title',
    ExpressionAttributeValues: { ':title': title },
  });

test('of many rows only those are made anew that a change is about, and only once they are seen', () => {
  // Counts the reads of the stored array; the expectations below index it with brackets, which the
  // spy does not see.
  const at = vi.spyOn(items, 'at');
  const first = update(5, 'New');
  const before = new ShownRows(items, new RowChanges([first], ['id']));
  const changed = before.at(5)!;
  expect(changed).toEqual({ id: 5, title: 'New' });
  // The write of item 5 is a new object with the same values, so reuse of its row cannot hang on
  // the identity of the write.
  const after = new ShownRows(items, new RowChanges([{ ...first, isLoading: true }, update(7, 'Newer')], ['id']));
  expect([4, 5, 6].map(index => after.at(index))).toEqual([items[4], changed, items[6]]);
  expect(after.at(5)).toBe(changed);
  expect(after.at(4)).toBe(items[4]);
  // Six rows are asked for in all, so a walk through the 100,000 items by this method would break
  // the limit.
  expect(at.mock.calls.length).toBeLessThan(10);
});

const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((id): Item => ({ id })) as [Item, Item, Item, Item];
const deletion = (item: Item) => ({ ...makeItemOperation(NOTES, 'DELETE', item), isLoading: true, batchId: 'save' });
const [first, second] = [deletion(b), deletion(c)];
const undo = { ...makeItemOperation(NOTES, 'PUT', b), batchId: 'undo' };
const tab = { tablePath: NOTES, stats: undefined };
const known = { tab, items: [a, b, c, d], order: undefined };
/**
 * The deletion of b is answered while that of c is still on its way.
 */
const middle = { enqueued: [second], completed: [first] };

test.each([
  { now: 'the save goes on', items: [a, c, d], shown: known.items, deletions: [first] },
  { now: 'the save has ended', operations: { enqueued: [], completed: [first, second] }, items: [a, d] },
  {
    now: 'another deletion has failed',
    operations: { enqueued: [{ ...second, isLoading: false }], completed: [first] },
    items: [a, c, d],
  },
  { now: 'it was undone', operations: { enqueued: [second], completed: [first, undo] }, items: [b, a, c, d] },
  { now: 'they were sorted', items: [d, c, a], order: 'falling' },
  { now: 'there are new ones', items: [{ id: 'new' }, a, c, d] },
])('deleted rows stay in their places only as long as nothing else happens: $now', row => {
  // A case that names no operations is in the middle of the save; one without shown rows expects
  // its own items back, with no deletions kept.
  const { items, order, operations = middle, shown = items, deletions = [] } = row;
  const rows = new SteadyRows();
  // The first call supplies the rows and the queue from before any answer, which the second call
  // is measured against.
  rows.keep(known, { enqueued: [first, second], completed: [] });
  expect(rows.keep({ tab, items, order }, operations)).toEqual({ items: shown, deletions });
});

test('the deleted rows of a save are struck out until they leave together', () => {
  const start: ItemOperationsState = { enqueued: [first, second], completed: [] };
  // The reducer takes each dispatched value as the whole next state, so a test can set the queue
  // directly.
  const queue = createStore((_state, next: ItemOperationsState) => next, start);
  const wrapper = ({ children }: PropsWithChildren) =>
    createElement(ItemOperationsContext.storeContext, { value: queue as never }, children);
  const notes = ordersTab({ tablePath: NOTES, schema: { TableName: 'notes', KeySchema, AttributeDefinitions: [] } });
  const { result, rerender } = renderHook((items: Item[]) => useShownRows(notes, items), {
    initialProps: known.items,
    wrapper,
  });
  const looks = () => [...result.current.rows].map(row => [row.id, result.current.rows.changeOf(row)?.state]);
  /** An answer changes the stored items and the queue at once. */
  const answer = (items: Item[], operations: ItemOperationsState) =>
    act(() => {
      rerender(items);
      queue.dispatch(operations);
    });
  const before = looks();
  answer([a, c, d], middle);
  // Item b has left both the stored items and the waiting writes by now, yet its row must look as
  // before until c is answered too.
  expect(looks()).toEqual(before);
  answer([a, d], { enqueued: [], completed: [first, second] });
  expect(looks()).toEqual([
    ['a', undefined],
    ['d', undefined],
  ]);
});
