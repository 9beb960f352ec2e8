import { countOf } from '../../../shared/text/countOf';
import { formatJsonPath } from '../../../shared/text/documentPath';
import { parseTablePath } from '../../../shared/text/tablePath';
import { attributeValuesEqual, type Item, keyFingerprint, keyOfItem, valueAtPath } from '../../../shared/values';
import { notifyWarning, withdrawNoticeWhen } from '../../state/Notifications';
import { formatKeyText } from '../history/entryTexts';
import { windowHistory } from '../history/ItemHistoryContext';
import type { NewHistoryEntry } from '../history/itemHistoryReducer';
import { hasUndoable } from '../history/useItemHistory';
import { namesText } from '../pending/planning/findEditedItem';
import type { BulkExpression } from './buildBulkUpdateExpression';
import { changedPaths } from './previewBulkEdit';

/** Finds out whether an edit has replaced values that the rows did not show. */
export class UnseenValues {
  /** Of the places that held them. */
  readonly #names = new Set<string>();
  /** The changes that have replaced them. */
  #changes: NewHistoryEntry[] = [];
  /** By their keys, as the user saw them first. */
  readonly #seen = new Map<string, Item>();
  /** Rows that are not among them yet: many, of which nobody may ever ask. */
  readonly #unread = new Set<Iterable<Item>>();

  constructor(
    rows: Iterable<Item>,
    private readonly keyNames: readonly string[],
  ) {
    this.see(rows);
  }

  see(rows: Iterable<Item>): void {
    this.#unread.add(rows);
  }

  #readRows(): void {
    for (const rows of this.#unread) {
      for (const row of rows) {
        const identity = keyFingerprint(keyOfItem(row, this.keyNames));
        if (!this.#seen.has(identity)) this.#seen.set(identity, row);
      }
    }
    this.#unread.clear();
  }

  note(entries: readonly NewHistoryEntry[], request: BulkExpression): void {
    this.#readRows();
    // What is added to a newer value does not replace it.
    const replacing = changedPaths(request).filter(({ clause }) => clause === 'SET' || clause === 'REMOVE');
    for (const entry of entries) {
      const { key, before, after } = entry;
      const identity = keyFingerprint(key);
      const seen = this.#seen.get(identity);
      if (!seen || !before || !after) continue;
      for (const { clause, path } of replacing) {
        const [shown, replaced, value] = [seen, before, after].map(item => valueAtPath(item, path));
        if (replaced === undefined || attributeValuesEqual(replaced, shown)) continue;
        if (clause === 'SET' && attributeValuesEqual(value, replaced)) continue;
        this.#names.add(path.length > 1 ? formatJsonPath(path) : String(path[0]));
        if (this.#changes.at(-1) !== entry) this.#changes.push(entry);
      }
      // The next edit replaces what this one has written.
      this.#seen.set(identity, after);
    }
  }

  /** Tells the user at the end of an edit. */
  tell(): void {
    const [first, ...others] = this.#changes;
    if (!first) return;
    const { tableName } = parseTablePath(first.tablePath);
    const items = `${formatKeyText(first.key)}${others.length > 0 ? ` and ${countOf(others.length, 'other item')}` : ''}`;
    // Another table may be open by the time that it is read.
    const text = `The bulk edit of ${tableName} replaced values that were not loaded when you opened it: ${namesText([...this.#names])} of ${items}. Undo it in the history of ${tableName} to bring them back.`;
    notifyWarning(text, text, Number.POSITIVE_INFINITY);
    const ids = new Set([first, ...others].map(({ id }) => id));
    withdrawNoticeWhen(() => !hasUndoable(windowHistory.getState(), ({ id }) => ids.has(id)), 'warning', text);
    this.#names.clear();
    this.#changes = [];
  }
}
