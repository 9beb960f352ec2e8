/*
 * Checks that the merge knows the theme's own names.
 */
import { expect, test } from 'vitest';
import { classNames } from './classNames';

// Sizes and colours share the prefix `text-`: unless `small` is registered as a size, it counts as
// a colour and `text-faint` replaces it.
test.each([
  {
    fault: 'drops a text colour for a text size',
    classes: ['text-small', 'text-faint'],
    expected: 'text-small text-faint',
  },
  { fault: 'keeps a size that the caller replaced', classes: ['text-small', 'text-title'], expected: 'text-title' },
  {
    fault: 'keeps a corner that the caller replaced',
    classes: ['rounded-control', 'rounded-full'],
    expected: 'rounded-full',
  },
  {
    fault: 'keeps a shadow that the caller replaced',
    classes: ['shadow-menu', 'shadow-none'],
    expected: 'shadow-none',
  },
])('classNames never $fault', ({ classes, expected }) => {
  expect(classNames(...classes)).toBe(expected);
});
