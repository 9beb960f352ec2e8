/*
 * Supplies tests with a tab record that already carries a table description. The schema is one
 * constant, and ordersTab lays it over a freshly created tab. All such tabs share that one object,
 * so a test that needs another schema should pass its own instead of changing this one.
 */
import type { TableSchema, TabRecord } from '../../src/interface/state/tabs';
import { createTab } from '../../src/interface/state/tabs/tabRecord';

/**
 * The sort key has to be named as 'RANGE'; left out, the type is 'HASH'.
 */
const key = (AttributeName: string, KeyType: 'HASH' | 'RANGE' = 'HASH') => ({ AttributeName, KeyType });
const projection = { Projection: { ProjectionType: 'ALL' as const } };

/** Orders by their id and date, and through indexes by customer and by status. */
export const ORDERS_SCHEMA: TableSchema = {
  TableName: 'Orders',
  TableArn: 'arn:aws:dynamodb:eu-west-1:123456789012:table/Orders',
  KeySchema: [key('id'), key('date', 'RANGE')],
  AttributeDefinitions: [
    { AttributeName: 'id', AttributeType: 'S' },
    { AttributeName: 'date', AttributeType: 'S' },
    { AttributeName: 'customer', AttributeType: 'N' },
    { AttributeName: 'total', AttributeType: 'N' },
    { AttributeName: 'order-status', AttributeType: 'S' },
  ],
  GlobalSecondaryIndexes: [
    { IndexName: 'ByCustomer', KeySchema: [key('customer'), key('total', 'RANGE')], ...projection },
    { IndexName: 'ByStatus', KeySchema: [key('order-status')], Projection: { ProjectionType: 'KEYS_ONLY' } },
  ],
  LocalSecondaryIndexes: [{ IndexName: 'ByTotal', KeySchema: [key('id'), key('total', 'RANGE')], ...projection }],
  ItemCount: 400,
  TableSizeBytes: 90_000,
};

/** A tab that shows the table. */
export function ordersTab(changes: Partial<TabRecord> = {}): TabRecord {
  const tab = createTab({ profileName: 'work', tablePath: 'work#eu-west-1#Orders' });
  // The order matters: `changes` comes last, so a test can replace even the schema.
  return { ...tab, schema: ORDERS_SCHEMA, ...changes };
}
