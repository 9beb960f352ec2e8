import type { ItemOperation } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import type { ItemAction, ItemChanges, ItemPlace } from '../../state/tabs';
import { keysOfWrite } from './queuedWrites';

/** How rows look that no write waits for. */
export const NO_MARKS = {
  __sorvanta__overwrite: undefined,
  __sorvanta__operationId: undefined,
  __sorvanta__phantom: undefined,
  __sorvanta__deleted: undefined,
} satisfies ItemChanges;

/** What writes change on the rows of a tab while they wait. */
export interface RowChanges {
  /** Ids of writes whose own rows go. */
  removed: string[];
  changed: { key: Item; data: ItemChanges }[];
  /** Rows that exist only here, until they are saved. */
  added: Item[];
}

export function rowActions(place: ItemPlace, ...changes: Partial<RowChanges>[]): ItemAction[] {
  const operationIds = changes.flatMap(({ removed = [] }) => removed);
  const records = changes.flatMap(({ changed = [] }) => changed);
  const items = changes.flatMap(({ added = [] }) => added);
  return [
    ...(operationIds.length > 0
      ? [{ type: 'DELETE_RECORDS_BY_OPERATION_ID' as const, operationIds, phantomOnly: true, ...place }]
      : []),
    ...(records.length > 0 ? [{ type: 'CHANGE_RECORDS_BY_PK' as const, records, ...place }] : []),
    ...(items.length > 0 ? [{ type: 'ADD_PHANTOM_RECORDS' as const, added: items, ...place }] : []),
  ];
}

/** The rows as they were before the write was queued. */
export function unmarkRows(write: ItemOperation): Partial<RowChanges> {
  return { removed: [write.id], changed: keysOfWrite(write).map(key => ({ key, data: NO_MARKS })) };
}

/** A row that is to be saved with other values, which it shows already. */
export function changedRow(operationId: string, key: Item, image: Item): Partial<RowChanges> {
  return {
    changed: [{ key, data: { ...NO_MARKS, __sorvanta__overwrite: image, __sorvanta__operationId: operationId } }],
  };
}

export function deletedRow(operationId: string, key: Item): Partial<RowChanges> {
  return { changed: [{ key, data: { ...NO_MARKS, __sorvanta__deleted: true, __sorvanta__operationId: operationId } }] };
}

export function newRow(operationId: string, image: Item): Partial<RowChanges> {
  return { added: [{ ...image, __sorvanta__phantom: true, __sorvanta__operationId: operationId }] };
}
