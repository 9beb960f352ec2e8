/*
 * Checks that written literals keep an attribute named `__proto__` as an ordinary member, and that
 * commentText keeps outside text within its line and its comment.
 */
import { expect, test } from 'vitest';
import { commentText } from './commentText';
import { documentClientLiteral } from './documentClientLiteral';
import { renderAttributeValueLiteral } from './renderAttributeValueLiteral';

// How texts and values fare in each language is tested by running whole snippets.

test('an attribute cannot become the parent of its object', () => {
  // The computed name creates an own property; written plainly, `__proto__` would set the
  // prototype, and Object.entries would not list it.
  const map = { ['__proto__']: { isAdmin: true }, 'a-b': 1 };
  const evaluate = (literal: string) => new Function(`return ${literal};`)();
  expect(Object.entries(evaluate(documentClientLiteral(map)))).toEqual(Object.entries(map));
  expect(Object.keys(evaluate(renderAttributeValueLiteral('ts-v3', map)).M)).toEqual(Object.keys(map));
});

test.each([
  { fault: 'leaves its line', text: 'a\r\nb\u2028c\u0085d\ufeffe', comment: 'a b c d e' },
  { fault: 'ends a block of comments', text: 'a*/ b()', comment: 'a* / b()' },
  { fault: 'ends a docstring', text: 'a"""" b()', comment: 'a" " " " b()' },
])('no text $fault', ({ text, comment }) => {
  expect(commentText(text)).toBe(comment);
});
