/*
 * Walks two items side by side and yields a row for each place where the walk ends. The generators
 * are lazy, so reaching the limit stops the comparing too. Attributes come sorted by name; inside
 * a container, the steps of the older value come first, then those that only the newer one has.
 */
import { attributeValuesEqual, type Item, type ItemPath, type LosslessValue, ownMember } from '../../../shared/values';
import { membersByStep } from './membersByStep';

export type DiffKind = 'added' | 'removed' | 'changed' | 'unchanged';

export interface ItemDiffRow {
  path: ItemPath;
  kind: DiffKind;
  before?: LosslessValue | undefined;
  after?: LosslessValue | undefined;
}

/** Compares two items down to the members of nested maps and lists. */
export function diffItemPaths(
  before: Item = {},
  after: Item = {},
  limit = 10_000,
): { rows: ItemDiffRow[]; truncated: boolean } {
  const rows: ItemDiffRow[] = [];
  for (const row of compareItems(before, after)) {
    // Checked before adding: exactly `limit` rows are complete, and one more makes the result
    // truncated.
    if (rows.length === limit) return { rows, truncated: true };
    rows.push(row);
  }
  return { rows, truncated: false };
}

function* compareItems(before: Item, after: Item): Generator<ItemDiffRow> {
  const names = new Set([...Object.keys(before), ...Object.keys(after)]);
  for (const name of [...names].sort()) yield* compareValues([name], ownMember(before, name), ownMember(after, name));
}

function* compareValues(
  path: ItemPath,
  before: LosslessValue | undefined,
  after: LosslessValue | undefined,
): Generator<ItemDiffRow> {
  const membersBefore = membersByStep(before);
  const membersAfter = membersByStep(after);
  const canCompareInside = membersBefore && membersAfter && Array.isArray(before) === Array.isArray(after);
  // A map that is missing on one side gives a single row, not one for each member. Two empty maps
  // would give no row at all without the size check.
  if (!canCompareInside || membersBefore.size + membersAfter.size === 0) {
    yield { path, kind: kindOf(before, after), before, after };
    return;
  }
  for (const step of new Set([...membersBefore.keys(), ...membersAfter.keys()])) {
    yield* compareValues([...path, step], membersBefore.get(step), membersAfter.get(step));
  }
}

function kindOf(before: LosslessValue | undefined, after: LosslessValue | undefined): DiffKind {
  if (before === undefined) return 'added';
  if (after === undefined) return 'removed';
  return attributeValuesEqual(before, after) ? 'unchanged' : 'changed';
}
