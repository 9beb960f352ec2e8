/*
 * Checks what else changes in a filter row when its name, operator, value or type changes. The
 * helpers return a new row and leave the given one as it was, so a test can start from the same
 * row several times or feed one result into the next call. The last test does the latter, since
 * `followType` needs the row before and after each change.
 */
import { expect, test } from 'vitest';
import type { AttributeType } from '../../../../shared/values';
import type { TypeAtPath } from '../../paths/heldTypes';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import type { FilterExpression } from '../../types';
import { followType, rowTypeCandidates, withName, withOperator, withType, withValue } from './changeFilterRow';

// A list gets only the types that all its members share: in [1, "x"] the first could be a Number,
// but the second could not, which leaves String.
test.each([
  { operator: '=', value: '12', types: ['String', 'Number'] },
  { operator: '=', value: 'True', types: ['String', 'Boolean'] },
  { operator: '=', value: 'null', types: ['String', 'Null'] },
  { operator: '=', value: '{{limit}}', types: ['String', 'Number', 'Boolean'] },
  { operator: 'In', value: '1, 2', types: ['String', 'Number'] },
  { operator: 'In', value: '[1, "x"]', types: ['String'] },
  { operator: 'In', value: '', types: ['String'] },
] as const)('$operator $value can be $types', ({ operator, value, types }) => {
  expect(rowTypeCandidates(newFilterExpression({ operator, attributeValue: value }))).toEqual(types);
});

test('a type stays as long as the value can have it', () => {
  const number = newFilterExpression({ attributeType: 'Number', attributeValue: '12' });
  expect(withValue(number, '123')).toMatchObject({ attributeType: 'Number' });
  expect(withValue(number, '12x')).toMatchObject({ attributeType: 'String' });
  const binary = newFilterExpression({ attributeType: 'Binary', attributeValue: 'AQI=' });
  // No text shows that it is binary, so that type stays for whatever is typed.
  expect(withValue(binary, 'AQ')).toMatchObject({ attributeType: 'Binary' });
});

test('an operator that the new type does not offer becomes "="', () => {
  const row = newFilterExpression({ attributeValue: '12', operator: 'Contains' });
  expect(withType(row, 'Number')).toMatchObject({ attributeType: 'Number', operator: '=' });
  expect(withType({ ...row, operator: 'In' }, 'Number')).toMatchObject({ operator: 'In' });
  expect(withType({ ...row, operator: '!=' }, 'Null')).toMatchObject({ operator: '!=' });
  // The former value "12" is replaced, because this operator takes a type code as its value.
  expect(withOperator(row, 'Type Is')).toMatchObject({ attributeValue: 'S' });
});

test('a name with a dot is a path, unless an attribute is called so', () => {
  const known = ['info', 'gift.card'];
  const row = newFilterExpression();
  expect(withName(row, 'gift.card', known)).toMatchObject({ attributePathMode: 'Literal attribute' });
  // "info" has no path signs and so sets no mode. A mode once set would be kept for the next name.
  expect(withName(withName(row, 'info', known), 'info.size', known).attributePathMode).toBeUndefined();
  const chosen = newFilterExpression({ attributePathMode: 'Document path' });
  expect(withName(chosen, 'gift.card', known)).toMatchObject({ attributePathMode: 'Document path' });
});

test('a value is taken for what nearly all items have, until the user says otherwise', () => {
  // Looks only at the first part of the path; a name that is not listed has no known type.
  const typeAt: TypeAtPath = ([name]) => ({ total: 'N', isOpen: 'BOOL', id: 'S' })[String(name)] as AttributeType;
  const types: string[] = [];
  let row = newFilterExpression();
  // Compares each new row with the one before it, as edits made one after another.
  const change = (fields: Partial<FilterExpression>) => {
    row = followType({ ...row, ...fields }, row, typeAt);
    types.push(row.attributeType);
  };
  change({ attributeName: 'total' });
  change({ attributeValue: '5' });
  change({ attributeValue: '5a' });
  change({ attributeName: 'isOpen', attributeValue: 'true' });
  // A path that is only begun has no known type, so 59 counts as a String until the name is
  // "total" again.
  change({ attributeName: '["', attributeValue: '59' });
  change({ attributeName: 'total' });
  expect(types).toEqual(['String', 'Number', 'String', 'Boolean', 'String', 'Number']);
  change({ attributeType: 'String' });
  // The type expected for "total" with 59 was Number, but the row had String. That difference
  // marks the type as chosen, so the new value does not change it.
  change({ attributeValue: '598' });
  expect(row.attributeType).toBe('String');
});
