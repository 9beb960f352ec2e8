import { type Item, ownMember } from '../../../../shared/values';
import type { TabRecord } from '../../../state/tabs';
import { typesIn } from '../../paths/earlierItems';
import type { OpenedRow } from '../../pending/openRow';
import type { ItemColumn } from '../columns/ItemColumn';
import { type CellDraft, draftOf, draftOfText, editableTypeOf, valueOfDraft } from './cellEdit';

/** Enough to know the text again. */
const MAX_EXCERPT = 40;

/** With the row as it was when the editor opened: what has changed in it since is not the user's doing. */
export interface EditedCell extends OpenedRow {
  id: number;
  /** Where the editor opened. */
  rowIndex: number;
  identity: string;
  column: ItemColumn;
  draft: CellDraft;
  /** The draft that the editor opened with, or that was saved last. */
  untouched: CellDraft;
  /** A save has found the editor open, and left it so. */
  isSaved?: boolean;
  /** An arrow has led here from another cell. */
  isByArrow: boolean;
  /** How often the editor had to get the focus back. */
  returns?: number;
}

/**
 * What the editor of a cell opens with; nothing for a value that is too much, or would be as other items have it. `stored` is
 * the item without what waits to be saved.
 */
export function draftFor(
  { name, keyDefinition }: ItemColumn,
  row: Item,
  tab: TabRecord,
  stored?: Item,
): CellDraft | undefined {
  const value = ownMember(row, name);
  const type = editableTypeOf(value, keyDefinition);
  const isText = type === 'String' && !keyDefinition;
  const commonType = type === 'Null' || isText ? typesIn(tab.tablePath, tab.data?.Items)([name]) : undefined;
  const isSimple = ['S', 'N', 'BOOL', undefined].includes(commonType);
  if (!type || (type === 'Null' && !isSimple)) return undefined;
  if (!isText) return { ...draftOf(type, value), commonType };
  const before = stored && ownMember(stored, name);
  const isEntered = stored !== undefined && (before ?? null) === null;
  const emptied = isEntered ? draftOf('Null', before) : draftOf('String', '');
  return draftOfText(String(value), { ...emptied, commonType });
}

export function excerptOf(text: string): string {
  return text.length > MAX_EXCERPT ? `"${text.slice(0, MAX_EXCERPT)}…"` : `"${text}"`;
}

/** Whoever saves in the middle of a text goes on there. A button may have taken the focus. */
export function returnTo(cell: EditedCell): EditedCell {
  return { ...cell, returns: (cell.returns ?? 0) + 1 };
}

export function isTouched({ draft, untouched }: EditedCell): boolean {
  return draft !== untouched;
}

/** The row with the entered value. Fails with a sentence for the user. */
export function imageOf({ row, column, draft }: EditedCell): Item {
  const { [column.name]: _before, ...others } = row;
  const value = valueOfDraft(draft, column.keyDefinition && column.name);
  return value === undefined ? others : { ...row, [column.name]: value };
}
