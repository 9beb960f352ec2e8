import type { ItemOperation } from '../../../../shared/protocol/tables';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { type Item, isBinaryTag, keyOfItem, type LosslessValue } from '../../../../shared/values';
import { findLoadedItem, findLoadedItems, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { formatKeyText } from '../../history/entryTexts';
import { rowSourceOf, rowsIdentity } from '../../rowSource';
import type { RowSource } from '../../types';
import { keysOfWrite } from '../queuedWrites';
import { type PendingState, RefusedEdit, refuse, refuseBeside } from './WritePlan';

export const BEING_SAVED = 'A row was being saved just then, so nothing else was done with it.';

/** The table of an edit, with its loaded items and its queued writes. */
export class EditedTable {
  readonly tableName: string;
  /** The partition key stands first. */
  readonly keyNames: readonly string[];
  readonly partitionKey: string;
  readonly source: RowSource;
  readonly rows: Iterable<Item> | undefined;
  readonly #tab: TabRecord;
  readonly #writes: ItemsByKey<ItemOperation>;

  constructor(readonly state: PendingState) {
    const { tab, tablePath, enqueued } = state;
    if (!tab?.schema) throw refuse('The table schema is not loaded yet; try again in a moment.', 'error');
    this.#tab = tab;
    this.tableName = parseTablePath(tablePath).tableName;
    this.keyNames = keyAttributeNames(tab.schema);
    this.partitionKey = this.keyNames[0]!;
    this.source = rowSourceOf(tab);
    this.rows = tab.data?.Items;
    this.#writes = new ItemsByKey(
      this.keyNames,
      enqueued.flatMap(write => keysOfWrite(write).map(key => [key, write] as const)),
    );
  }

  /** The queued write that changes the item with this key. Refuses the edit while nobody knows what becomes of it. */
  writeOf(item: Item): ItemOperation | undefined {
    const write = this.waitingWriteOf(item);
    if (write && this.state.unanswered.has(write.id)) {
      throw refuseBeside(
        write,
        'The table may hold the last change of this item already: its answer got lost. Save it again first.',
      );
    }
    return write;
  }

  /** The same, also when the table may have taken it already. */
  waitingWriteOf(item: Item): ItemOperation | undefined {
    const write = this.#writes.get(item);
    // Nobody could read it before the save ends.
    if (write?.isLoading) throw new RefusedEdit({ kind: 'warning', text: BEING_SAVED, isTrue: () => true });
    return write;
  }

  /** For an edit that another change with the same key stands in the way of. */
  refusalOfKey(item: Item, other: ItemOperation, advice: string): RefusedEdit {
    const key = formatKeyText(keyOfItem(item, this.keyNames));
    return refuseBeside(other, `Another change with the key ${key} waits to be saved. ${advice}`);
  }

  /** For an edit that other rows would allow. */
  refusalOfRows(text: string): RefusedEdit {
    const identity = rowsIdentity(this.#tab);
    return new RefusedEdit({ kind: 'warning', text, isTrue: ({ tab }) => !tab || rowsIdentity(tab) === identity });
  }

  /** Whether the tab still shows whole items from before, in the places of those that come page by page. */
  get isReadAgain(): boolean {
    return this.source.complete && Boolean(this.#tab.isStreaming);
  }

  /** Of everything that the loaded items have. */
  get attributeNames(): readonly string[] {
    return this.#tab.attributesList ?? [];
  }

  /** What was fetched of the item, when the tab has it: only whole attributes. */
  fetchedItem(item: Item): Item | undefined {
    return this.#withoutParts(findLoadedItem(this.#tab, item));
  }

  /** The same for many items at the price of one. */
  fetchedItems(items: readonly Item[]): (Item | undefined)[] {
    const rows = findLoadedItems(this.#tab, items);
    return items.map(item => this.#withoutParts(rows.get(item)));
  }

  #withoutParts(row: Item | undefined): Item | undefined {
    const { partialAttributes } = this.source;
    if (!row || partialAttributes.length === 0) return row;
    return Object.fromEntries(Object.entries(row).filter(([name]) => !partialAttributes.includes(name)));
  }

  hasCompleteKey(item: Item): boolean {
    return this.keyNames.every(name => Object.hasOwn(item, name) && !isEmpty(item[name]));
  }

  /** Rows of other tables, and rows without keys, cannot be written back. */
  requireEditableRows(): void {
    if (!this.source.editable) throw this.refusalOfRows(this.source.reason ?? '');
  }
}

/** DynamoDB takes none of these as a part of a key. */
function isEmpty(value: LosslessValue | undefined): boolean {
  return value === undefined || value === null || value === '' || (isBinaryTag(value) && value.$binary === '');
}
