import { formatJsonPath } from '../../../shared/text/documentPath';
import { attributeValuesEqual, type Item, keyFingerprint, keyOfItem, valueAtPath } from '../../../shared/values';
import { notifyWarning, withdrawNoticeWhen } from '../../state/Notifications';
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
  /** The ids of the changes that have replaced them. */
  #changes = new Set<string | undefined>();
  /** By their keys. */
  #seen: Map<string, Item> | undefined;

  constructor(
    private readonly rows: Iterable<Item>,
    private readonly keyNames: readonly string[],
  ) {}

  note(entries: readonly NewHistoryEntry[], request: BulkExpression): void {
    this.#seen ??= new Map(Array.from(this.rows, row => [keyFingerprint(keyOfItem(row, this.keyNames)), row]));
    // What is added to a newer value does not replace it.
    const replacing = changedPaths(request).filter(({ clause }) => clause === 'SET' || clause === 'REMOVE');
    for (const { id, key, before, after } of entries) {
      const identity = keyFingerprint(key);
      const seen = this.#seen.get(identity);
      if (!seen || !before || !after) continue;
      for (const { clause, path } of replacing) {
        const [shown, replaced, value] = [seen, before, after].map(item => valueAtPath(item, path));
        if (replaced === undefined || attributeValuesEqual(replaced, shown)) continue;
        if (clause === 'SET' && attributeValuesEqual(value, replaced)) continue;
        this.#names.add(path.length > 1 ? formatJsonPath(path) : String(path[0]));
        this.#changes.add(id);
      }
      // The next edit replaces what this one has written.
      this.#seen.set(identity, after);
    }
  }

  /** Tells the user at the end of an edit. */
  tell(): void {
    if (this.#names.size === 0) return;
    const names = namesText([...this.#names]);
    const text = `The bulk edit replaced values that were not loaded when you opened it: ${names}. Undo it in the History panel to bring them back.`;
    notifyWarning(text);
    const changes = this.#changes;
    withdrawNoticeWhen(() => !hasUndoable(windowHistory.getState(), ({ id }) => changes.has(id)), 'warning', text);
    this.#names.clear();
    this.#changes = new Set();
  }
}
