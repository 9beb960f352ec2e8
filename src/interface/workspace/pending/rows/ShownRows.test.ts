import { expect, test, vi } from 'vitest';
import type { Item } from '../../../../shared/values';
import { makeItemOperation } from '../../../state/operations';
import { RowChanges } from './RowChanges';
import { ShownRows } from './ShownRows';

const NOTES = 'dev#eu-west-1#notes';
const items = Array.from({ length: 100_000 }, (_, id): Item => ({ id, title: 'Title' }));
const update = (id: number, title: string) =>
  makeItemOperation(NOTES, 'UPDATE', { id }, `${id}`, {
    UpdateExpression: 'SET title = :title',
    ExpressionAttributeValues: { ':title': title },
  });

test('of many rows only those are made anew that a change is about, and only once they are seen', () => {
  const at = vi.spyOn(items, 'at');
  const first = update(5, 'New');
  const before = new ShownRows(items, new RowChanges([first], ['id']));
  const changed = before.at(5)!;
  expect(changed).toEqual({ id: 5, title: 'New' });
  const after = new ShownRows(items, new RowChanges([{ ...first, isLoading: true }, update(7, 'Newer')], ['id']));
  expect([4, 5, 6].map(index => after.at(index))).toEqual([items[4], changed, items[6]]);
  expect(after.at(5)).toBe(changed);
  expect(after.at(4)).toBe(items[4]);
  expect(at.mock.calls.length).toBeLessThan(10);
});
