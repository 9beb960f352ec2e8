import { expect, test } from 'vitest';
import { ordersTab } from '../../../../test/support/ordersTab';
import type { Item } from '../../../shared/values';
import { earlierItemsOf, rememberItems } from './earlierItems';
import { commonTypeOf } from './heldTypes';

test('what a narrow search does not show is known from the larger result before it', () => {
  const { tablePath } = ordersTab();
  const show = (Items: Item[], sql?: string) =>
    rememberItems(ordersTab({ data: { Items }, ...(sql && { rowsRequest: { operationType: 'SCAN', sql } }) }));
  show([
    { id: 'A', size: 5 },
    { id: 'B', size: 7 },
  ]);
  show([{ id: 'C' }]);
  expect(commonTypeOf([{ id: 'C' }], ['size'], earlierItemsOf(tablePath))).toBe('N');
  show([{ id: 'A' }, { id: 'B' }, { id: 'C' }], 'SELECT id FROM "Orders"');
  expect(earlierItemsOf(tablePath)).toHaveLength(2);
});
