/*
 * Shows four results of one table in turn and checks which of them stays as the sample that
 * attribute types are told from.
 */
import { expect, test } from 'vitest';
import { ordersTab } from '../../../../test/support/ordersTab';
import type { Item } from '../../../shared/values';
import type { RowsRequest } from '../../state/tabs';
import { earlierItemsOf, rememberItems } from './earlierItems';
import { commonTypeOf } from './heldTypes';

test('what a narrow search does not show is known from the larger result before it, until all is read anew', () => {
  const { tablePath } = ordersTab();
  const show = (Items: Item[], request: Partial<RowsRequest> = {}) =>
    rememberItems(ordersTab({ data: { Items }, rowsRequest: { operationType: 'SCAN', ...request } }));
  show([
    { id: 'A', size: 5 },
    { id: 'B', size: 7 },
  ]);
  show([{ id: 'C' }], { params: { TableName: 'Orders', FilterExpression: 'id = :c' } });
  expect(commonTypeOf([{ id: 'C' }], ['size'], earlierItemsOf(tablePath))).toBe('N');
  // Three rows would outnumber the two that are kept, but they carry `id` alone and say nothing of
  // `size`.
  show([{ id: 'A' }, { id: 'B' }, { id: 'C' }], { sql: 'SELECT id FROM "Orders"' });
  expect(earlierItemsOf(tablePath)).toHaveLength(2);
  // A plain scan replaces the sample even with fewer rows.
  show([{ id: 'A', size: 5 }]);
  expect(earlierItemsOf(tablePath)).toHaveLength(1);
});
