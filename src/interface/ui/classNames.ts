import { extendTailwindMerge } from 'tailwind-merge';

/** Joins class names; where two set the same property the later one wins. */
export const classNames = extendTailwindMerge({
  extend: {
    theme: {
      text: ['small', 'bar', 'body', 'title'],
      radius: ['control', 'field', 'panel'],
      shadow: ['control', 'menu', 'modal'],
    },
  },
});
