/*
 * Checks the path of a cell's value through its editor: a type is picked, a draft made, the draft
 * changed by typing or by another type, and the value read back. Drafts are plain objects that
 * each step replaces, so the tests chain the calls and mostly compare the value at the end.
 * Problems surface only on that last read, as errors worded for the user.
 */
import { expect, test } from 'vitest';
import type { LosslessValue } from '../../../../shared/values';
import {
  changeText,
  changeType,
  draftOf,
  draftOfText,
  type EditableType,
  editableTypeOf,
  NO_VALUE,
  valueOfDraft,
} from './cellEdit';

test.each<[value: LosslessValue | undefined, type: EditableType | undefined]>([
  [undefined, 'Null'],
  [{ $number: '12345678901234567890' }, 'Number'],
  [{ $set: ['a'] }, undefined],
  [{ $binary: 'AA==' }, undefined],
  [{}, undefined],
])('%j is edited as %s', (value, type) => {
  expect(editableTypeOf(value)).toBe(type);
});

test('a key is edited as its table defines it, whatever it holds', () => {
  // The definition wins over the value: a string would be edited as String, but a binary key has
  // no simple editor.
  expect(editableTypeOf('AA==', { AttributeType: 'B' })).toBeUndefined();
  expect(editableTypeOf(undefined, { AttributeType: 'N' })).toBe('Number');
});

// For a Boolean, a beginning of "true" or a number other than 0 counts as true, so "yes" ends up
// false.
test.each<{ text: string; type: EditableType; result: LosslessValue }>([
  { text: '0', type: 'Boolean', result: false },
  { text: '2', type: 'Boolean', result: true },
  { text: ' TRUE ', type: 'Boolean', result: true },
  { text: 'yes', type: 'Boolean', result: false },
  { text: ' 7.50 ', type: 'Number', result: 7.5 },
  { text: 'a\r\nb ', type: 'String', result: 'a\r\nb ' },
  { text: 'x', type: 'Null', result: null },
])('the text $text becomes $result as a $type', ({ text, type, result }) => {
  expect(valueOfDraft(changeType(draftOf('String', text), type))).toEqual(result);
});

test('a text among numbers is followed by a number, unless it is made of digits itself', () => {
  const emptied = { ...draftOf('String', ''), commonType: 'N' as const };
  // Only a text that is neither a number nor true or false keeps `emptied`, which lets typing
  // choose the type anew. "19,90" has it and turns into a Number; "007" lacks it and stays a
  // String.
  const correct = (text: string, typed: string) => valueOfDraft(changeText(draftOfText(text, emptied), typed));
  expect([correct('19,90', '19.90'), correct('n/a', 'none'), correct('n/a', '')]).toEqual([19.9, 'none', '']);
  expect(correct('007', '008')).toBe('008');
});

test('a type that was chosen by mistake costs nothing of the text', () => {
  const lookedAt = changeType(changeType(draftOf('String', '007 is out'), 'Number'), 'Boolean');
  expect(valueOfDraft(changeType(lookedAt, 'String'))).toBe('007 is out');
  // Typing drops the remembered text, so the way back to String starts from "5".
  expect(valueOfDraft(changeType(changeText(changeType(lookedAt, 'Number'), '5'), 'String'))).toBe('5');
});

test('a number keeps every digit on its way through the editor', () => {
  const digits = '12345678901234567890123456789012345678';
  expect(valueOfDraft(draftOf('Number', { $number: digits }))).toEqual({ $number: digits });
  expect(valueOfDraft({ type: 'Number', text: '1e3' })).toBe(1000);
});

// 39 nines are one digit over the limit. An empty String is refused only because a key name is
// given.
test.each<{ type: EditableType; text: string; keyName?: string; problem: string }>([
  { type: 'Number', text: ' ', problem: 'Enter a number before saving; an empty value is not 0.' },
  { type: 'Number', text: '9'.repeat(39), problem: 'DynamoDB takes numbers with at most 38 digits' },
  { type: 'Number', text: 'abc', problem: '"abc" is not a valid DynamoDB number.' },
  { type: 'String', text: '', keyName: 'id', problem: '"id" is a key attribute and cannot be empty.' },
])('a $type "$text" is refused', ({ type, text, keyName, problem }) => {
  expect(() => valueOfDraft({ type, text }, keyName)).toThrow(problem);
});

test('what is typed into an empty cell becomes a number or a boolean only where all others are, and while it is one', () => {
  const empty = draftOf('Null', undefined);
  const numberCell = { ...empty, commonType: 'N' as const };
  const among = (text: string) => valueOfDraft(changeText({ ...empty, commonType: 'BOOL' }, text));
  expect(['False', 'f', 'T', 'tr', 'the'].map(among)).toEqual([false, false, true, true, 'the']);
  expect(valueOfDraft(changeText(empty, '7'))).toBe('7');
  // The common type survives both changes of type, so a 7 typed afterwards is still a number.
  const leftEmpty = changeType(changeType({ ...empty, commonType: 'N' }, 'String'), NO_VALUE);
  expect([valueOfDraft(leftEmpty), valueOfDraft(changeText(leftEmpty, '7'))]).toEqual([undefined, 7]);
  const typed = changeText(numberCell, '7');
  expect(valueOfDraft(typed)).toBe(7);
  expect(valueOfDraft(changeText(typed, '7a'))).toBe('7a');
  // Digits with a comma stay a Number among numbers, so saving fails instead of storing a text.
  expect(() => valueOfDraft(changeText(typed, '45,90'))).toThrow('"45,90" is not a valid DynamoDB number.');
  expect(valueOfDraft(changeText(empty, '45,90'))).toBe('45,90');
  // The very same object has to come back, since isTouched compares drafts by identity.
  expect(changeText(typed, '')).toBe(numberCell);
  // Choosing a type by hand drops `emptied`, so typing no longer changes it.
  expect(valueOfDraft(changeText(changeType(typed, 'String'), '78'))).toBe('78');
});
