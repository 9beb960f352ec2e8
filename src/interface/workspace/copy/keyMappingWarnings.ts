/*
 * Checks rows against the key of a copy target and words the findings for the user. Each key
 * attribute is looked up through the mapping, each row falls under exactly one fit, and the counts
 * become the warnings. The rows themselves stay as they are.
 */
import type { CopyTargetSchema, KeyMapping } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import { attributeTypeLabel, convertToKeyType, keyTypesOf, sourceAttributeOf } from '../../../shared/text/keyMapping';
import { attributeTypeOf, type Item, type LosslessValue, ownMember } from '../../../shared/values';

/** What the rows have for one key attribute of the target. */
export interface KeyMappingReport {
  targetAttribute: string;
  /** DynamoDB's letter for it. */
  expectedType: string | undefined;
  warnings: string[];
}

type Fit = 'fits' | 'missing' | 'mismatched' | 'coerced';

export function keyMappingWarnings(
  rows: readonly Item[],
  { KeySchema, AttributeDefinitions }: CopyTargetSchema,
  mapping: KeyMapping,
): KeyMappingReport[] {
  const types = keyTypesOf(AttributeDefinitions);
  return KeySchema.map(({ AttributeName: target }) => {
    const source = sourceAttributeOf(target, mapping);
    const expectedType = types.get(target);
    const counts: Record<Fit | 'overwritten', number> = {
      fits: 0,
      missing: 0,
      mismatched: 0,
      coerced: 0,
      overwritten: 0,
    };
    for (const row of rows) {
      const fit = fitOf(ownMember(row, source), expectedType);
      counts[fit] += 1;
      // Counted beside the fit: with "id" mapped from "a", a row { a: 1, id: 2 } may fit and still
      // lose its own id. A row that lacks the source is left out, as it is already reported as
      // failing.
      if (fit !== 'missing' && source !== target && Object.hasOwn(row, target)) counts.overwritten += 1;
    }
    const type = attributeTypeLabel(expectedType ?? 'S');
    const { missing, mismatched, coerced, overwritten } = counts;
    const ofRows = (count: number) => `${formatCount(count)} of ${formatCount(rows.length)} rows`;
    const warnings = [
      !mapping[target] && 'Choose a source attribute.',
      missing > 0 && `"${source}" is missing in ${ofRows(missing)}; those rows will fail.`,
      mismatched > 0 && `${ofRows(mismatched)} do not hold a ${type} in "${source}"; those rows will fail.`,
      coerced > 0 && `${ofRows(coerced)} will be converted to ${type}.`,
      overwritten > 0 &&
        `${ofRows(overwritten)} already have a "${target}" attribute; it will be replaced by "${source}".`,
    ].filter(warning => warning !== false);
    return { targetAttribute: target, expectedType, warnings };
  });
}

function fitOf(value: LosslessValue | undefined, type: string | undefined): Fit {
  if (value === undefined || value === null) return 'missing';
  // DynamoDB takes no empty string in a key, so this must come before the comparison of types.
  if (value === '') return 'mismatched';
  // Without a known type there is nothing to compare, so a value that got this far passes.
  if (type === undefined || attributeTypeOf(value) === type) return 'fits';
  return convertToKeyType(value, type) === undefined ? 'mismatched' : 'coerced';
}
