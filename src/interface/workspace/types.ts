import type { ItemOperation, KeySchemaElement } from '../../shared/protocol/tables';
import type { OpenedItem } from '../../shared/protocol/windows';
import type { Item } from '../../shared/values';
import type { WriteData, WriteType } from '../state/operations';
import type { FilteringType } from '../state/tabs';
import type { FilterOperator } from './query/operators';

/*
 * Rows
 */

/** Where the shown rows came from, and what may be written to them. */
export interface RowSource {
  /** Writes go to this table. */
  tableName: string;
  /** Every row holds all attributes of its item; others may only be updated, never replaced. */
  complete: boolean;
  /** The names of all attributes that were asked for; absent for whatever there is. */
  attributes?: readonly string[];
  /** Attributes of which the rows hold only some members or elements. */
  partialAttributes: readonly string[];
  editable: boolean;
  indexName?: string;
  /** Tells the user why the rows cannot be edited. */
  reason?: string;
}

/*
 * Changes
 */

/** Who made a change. */
export type HistorySource = 'grid' | 'editor' | 'bulk' | 'partiql' | 'undo' | 'mcp' | 'copy';

/** One recorded write of an item. */
export interface ItemHistoryEntry {
  id: string;
  /** Milliseconds since 1970. */
  at: number;
  tablePath: string;
  /** As that of a write. */
  place?: string | undefined;
  source: HistorySource;
  /** Shared by entries that were written together. */
  batchId?: string | undefined;
  /** The entry that this write took back. */
  undoOf?: string | undefined;
  operationType: 'PUT' | 'DELETE' | 'UPDATE' | 'PARTIQL';
  /** Empty for a statement. */
  key: Item;
  /** Absent when the change created the item. */
  before?: Item | undefined;
  /** Absent when the change deleted the item, and when the result is unknown. */
  after?: Item | undefined;
  afterUnknown?: boolean | undefined;
  /** Whether others may have written to the item just before, which nobody knows. */
  isUncertain?: boolean | undefined;
  /** Shown in place of the change, which then cannot be undone. */
  note?: string | undefined;
  statement?: string | undefined;
  /** The write that took this one back. */
  undoneBy?: string | undefined;
  /** Why the last attempt to take it back failed. */
  undoError?: string | undefined;
  /** Whether that attempt found no item with the key. */
  isItemGone?: boolean | undefined;
  /** Whether that attempt found another item at the key to which this one should have come back. */
  isKeyTaken?: boolean | undefined;
}

/** Turns changes into writes that wait until the user saves them. */
export interface UpdatesManager {
  /**
   * Returns the id of the write, also when it leaves nothing to save. Empty when it was refused, which the user has
   * been told.
   */
  enqueue(
    tablePath: string,
    type: 'PUT' | 'DELETE',
    item: Item,
    isEdit?: boolean,
    unedited?: Item,
    source?: HistorySource,
  ): string;
  /**
   * Enqueues an edit of an item whose table may be out of view, as `enqueue` does. A late one is taken although others
   * have changed the same attribute since; the save asks whose value counts.
   */
  editElsewhere(
    place: { tablePath: string; keySchema?: readonly KeySchemaElement[] | undefined },
    edit: { item: Item; unedited?: Item | undefined; opened: OpenedItem; isLate?: boolean; source: 'grid' | 'editor' },
  ): string;
  /** The key by which an item can be known again: it had this one first, as far as that is known. */
  firstKeyOf(tablePath: string, key: Item): Item;
  /** A row that an editor was opened on, with the key that its item has now. */
  follow(tablePath: string, row: Item, opened: OpenedItem): Item;
  /** For a value that was typed again as it waits: whoever was told that others have changed it has decided. */
  retype(tablePath: string, row: Item, attribute: string): void;
  /** Enqueues the deletion of any number of rows at the price of one. Returns the ids of the writes. */
  deleteRows(tablePath: string, rows: readonly Item[]): string[];
  discardRow(tablePath: string, row: Item, isOneOfMany?: boolean): void;
  /** Sends the inverse write at once and returns its id; empty when it was refused. */
  undo(entry: ItemHistoryEntry, force?: boolean): string;
  /** Takes the changes back one after the other, in the order given. */
  undoAll(entries: readonly ItemHistoryEntry[]): void;
  execute(id: string): void;
  executeAll(tablePath: string): void;
  executeImmediately<T extends WriteType>(tablePath: string, type: T, params: WriteData[T]): void;
  discard(id: string): void;
  discardAll(tablePath: string): void;
  discardByKeys(tablePath: string, pk: unknown, sk?: unknown): void;
  getEnqueuedByTable(tablePath: string): ItemOperation[];
  getCompletedByTable(tablePath: string): ItemOperation[];
}

/*
 * Queries
 */

export type FilterAttributeType = 'String' | 'Binary' | 'Number' | 'Boolean' | 'Null';

export type AttributePathMode = 'Literal attribute' | 'Document path';

/** One row of the simple filters. */
export interface FilterExpression {
  id: string;
  /** A row without a name filters nothing. */
  attributeName: string;
  /** Absent: a document path. */
  attributePathMode?: AttributePathMode | undefined;
  attributeType: FilterAttributeType;
  operator: FilterOperator;
  attributeValue: string;
  /** The upper end of a range. */
  attributeValueTo?: string | undefined;
  /** How the row joins those before it. */
  logicalEvaluation: 'AND' | 'OR';
  groupStart?: boolean | undefined;
  groupEnd?: boolean | undefined;
  /** Milliseconds since 1970; rows stand in this order. */
  createdAt: number;
  /** The used index whose partition key the row names. */
  queryIndexName?: string | undefined;
  /** The used index whose sort key the row names. */
  sortQueryIndexName?: string | undefined;
}

/** An index that a Query can use; "table" stands for the table's own key. */
export interface QueryIndex {
  IndexName: string;
  /** The partition key stands first. */
  KeySchema: KeySchemaElement[];
  /** All that the index holds of its items; everything unless given. */
  attributes?: readonly string[];
}

/** What the user has filled in for one tab, in all three ways of filtering. */
export interface QueryState {
  /** The table that the rows were filled in for. */
  tablePath?: string | undefined;
  indexes: QueryIndex[];
  /** Absent: the simple filters scan. */
  usedIndex?: QueryIndex | undefined;
  /** Those by which a Query finds the same items. */
  usableIndexes: QueryIndex[];
  /** Request parameters as JSON. */
  rawQuery: string;
  sqlQuery: string;
  scanIndexForward: boolean;
  /** The way of filtering that the state was saved in; the tab's own holds. */
  filteringType: FilteringType;
  /** The user wants a Scan although an index could serve. */
  forceScan: boolean;
  filterExpressions: FilterExpression[];
  favoriteId?: string | undefined;
  favoriteName?: string | undefined;
  /** What was filled in for the other tables of the tab, by their paths. */
  otherTables?: { readonly [tablePath: string]: QueryState } | undefined;
}
