import type { Tag, TagChanges } from '../../../../shared/protocol/tableSettings';
import { validateTag } from '../../../../shared/tableSettings/validateTag';

export interface TagRow {
  /** Tells the rows on the screen apart. */
  id: number;
  key: string;
  value: string;
  /** The tag that the row began as; a new row has none. */
  originalKey?: string;
}

let lastId = 0;

export function newTagRow(tag?: Tag): TagRow {
  lastId += 1;
  return { id: lastId, key: '', value: '', ...tag, ...(tag && { originalKey: tag.key }) };
}

const isEmpty = ({ key, value, originalKey }: TagRow) => !key && !value && !originalKey;

/** What has to change for the table to have the tags of the rows. */
export function tagChangesFromRows(tags: readonly Tag[], rows: readonly TagRow[]): TagChanges {
  const current = new Map(tags.map(({ key, value }) => [key, value]));
  const filled = rows.filter(row => !isEmpty(row));
  const kept = new Set(filled.map(({ key }) => key));
  return {
    // Of rows with the same key all are set, so that the plan refuses them and none of their values is lost.
    set: filled
      .filter(row => current.get(row.key) !== row.value || isRepeated(row, filled))
      .map(({ key, value }) => ({ key, value })),
    remove: [...current.keys()].filter(key => !kept.has(key)),
  };
}

export function tagRowProblem(row: TagRow, rows: readonly TagRow[]): string | undefined {
  if (isEmpty(row)) return undefined;
  if (row.key && isRepeated(row, rows)) return `Tag "${row.key}" appears more than once. Tag keys must be unique.`;
  return validateTag(row);
}

function isRepeated({ key }: TagRow, rows: readonly TagRow[]): boolean {
  return rows.filter(row => row.key === key).length > 1;
}
