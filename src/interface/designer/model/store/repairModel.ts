/*
 * Turns a stored value of any shape into a model that the designer can work with, or into nothing
 * when its first index has no hash. Entries of the wrong kind are dropped from the lists first;
 * the indexes and cells that remain are then mended one by one. Fields it does not know stay as
 * they were, and a row without broken cells is passed on as the same object.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import { isProjection } from '../projections';
import { ensureRowIds, isInternalName } from '../rows';
import type { DesignerIndex, DesignerModel, DesignerRow } from '../types';

/** A stored model with everything that the designer counts on; nothing when it has no key. */
export function repairModel(stored: unknown, modelName: string): DesignerModel | undefined {
  if (!isRecord(stored)) return undefined;
  const indexes = listOf(stored.indexes);
  // Without its first index the model would be one of another table.
  if (!hasKey(indexes[0])) return undefined;
  const { createdAt, updatedAt, entityTypeAttributeName, excludedColumns, data } = stored;
  // The stored fields are spread first, so that the mended ones and the given name win.
  // `updatedAt` is set only where something was stored for it: a number becomes an empty text, a
  // missing one stays missing.
  return ensureRowIds({
    ...stored,
    modelName,
    createdAt: textOf(createdAt) ?? '',
    ...(updatedAt !== undefined && { updatedAt: textOf(updatedAt) ?? '' }),
    entityTypeAttributeName: textOf(entityTypeAttributeName) || 'type',
    data: listOf(data).filter(isRecord).map(repairRow),
    indexes: indexes.filter(hasKey).map(repairIndex),
    excludedColumns: listOf(excludedColumns).filter(name => typeof name === 'string'),
  });
}

function hasKey(index: unknown): index is Record<string, unknown> & { hash: string } {
  return isRecord(index) && typeof index.hash === 'string' && index.hash !== '';
}

function repairIndex(stored: Record<string, unknown> & { hash: string }, position: number): DesignerIndex {
  const { name, hash, sort, isSelected, projection, projectedAttributes } = stored;
  // Positions count only indexes with a hash: of `[{ hash: 'pk' }, null, { hash: 'sk' }]`, the
  // nameless last one becomes `index-1`.
  return {
    name: textOf(name) || (position === 0 ? 'primary' : `index-${position}`),
    hash,
    ...(textOf(sort) && { sort: sort as string }),
    isSelected: isSelected === true,
    ...(isProjection(projection) && { projection }),
    ...(Array.isArray(projectedAttributes) && {
      projectedAttributes: projectedAttributes.filter(attribute => typeof attribute === 'string'),
    }),
  };
}

/** What is no cell is taken for the value of one. */
function repairRow(row: Record<string, unknown>): DesignerRow {
  const broken = Object.entries(row).filter(([name, cell]) => !isInternalName(name) && !isCell(cell));
  const repaired = broken.map(([name, cell]) => [
    name,
    isRecord(cell) ? plainCell(cell) : { type: 'string', value: cell },
  ]);
  return (broken.length > 0 ? { ...row, ...Object.fromEntries(repaired) } : row) as DesignerRow;
}

/**
 * The value is not looked at: `{ type: 'N', value: 1 }` passes, and so does an empty template.
 */
function isCell(cell: unknown): boolean {
  return isRecord(cell) && typeof cell.type === 'string' && (!cell.template || typeof cell.template === 'string');
}

/**
 * `{ type: 3, template: {} }` becomes a `string` cell without a template; the value is kept
 * whatever it is.
 */
function plainCell({ type, value, template }: Record<string, unknown>) {
  return { type: textOf(type) ?? 'string', value, ...(textOf(template) && { template }) };
}

function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}
