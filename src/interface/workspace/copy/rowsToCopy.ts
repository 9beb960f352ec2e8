import type { CopyItemsResult, CopyMode, CopyTargetSchema, KeyMapping } from '../../../shared/protocol/tableTools';
import { mapItemToKeySchema, sourceAttributeOf } from '../../../shared/text/keyMapping';
import { type Item, keyFingerprint } from '../../../shared/values';

interface CopyChoices {
  schema: CopyTargetSchema;
  mapping: KeyMapping;
  mode: CopyMode;
}

/**
 * Places of the rows to send. Where rows overwrite what has their key, they would do so with one another, too: only the
 * last one with a key is needed.
 */
export function rowsToCopy(rows: readonly Item[], { schema, mapping, mode }: CopyChoices): number[] {
  const places = rows.map((_row, place) => place);
  if (mode !== 'overwrite') return places;
  const { KeySchema, AttributeDefinitions } = schema;
  const sources = KeySchema.map(({ AttributeName }) => sourceAttributeOf(AttributeName, mapping));
  const identities = rows.map(row => {
    const parts = Object.fromEntries(sources.filter(name => Object.hasOwn(row, name)).map(name => [name, row[name]]));
    const mapped = mapItemToKeySchema(parts, KeySchema, AttributeDefinitions, mapping);
    return mapped.ok ? keyFingerprint(mapped.key) : undefined;
  });
  const last = new Map(identities.map((identity, place) => [identity, place]));
  return places.filter(place => identities[place] === undefined || last.get(identities[place]) === place);
}

/** The result for all rows, when only those at these places were sent. */
export function resultOfAllRows(result: CopyItemsResult, places: readonly number[], total: number): CopyItemsResult {
  return {
    ...result,
    skipped: result.skipped + total - places.length,
    failed: result.failed.map(failure => ({ ...failure, index: places[failure.index] ?? failure.index })),
  };
}
