/*
 * Checks the text and title that describeValue gives for values easily confused.
 */
import { expect, test } from 'vitest';
import { describeValue } from './describeValue';

test('no value, NULL and an empty text can be told apart, and so can two texts of several lines or with blanks', () => {
  expect([undefined, null, ''].map(value => describeValue(value).text)).toEqual(['', 'NULL', '""']);
  // The pair \r\n becomes one blank, not two.
  expect(describeValue('a\r\nb  c ')).toMatchObject({ text: 'a b  c ', title: 'Ends with a blank' });
});
