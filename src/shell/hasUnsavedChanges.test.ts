/*
 * Checks, with two fake pages, when unsaved changes make the program ask before it ends.
 */
import { expect, test } from 'vitest';
import type { ShellPage } from './desktop/types';
import { hasUnsavedChanges } from './hasUnsavedChanges';

test.each<{ page: string; answer: () => Promise<unknown>; isAsking: boolean }>([
  { page: 'has nothing to lose', answer: async () => false, isAsking: false },
  { page: 'has changes', answer: async () => true, isAsking: true },
  { page: 'is too busy to answer', answer: () => new Promise(() => {}), isAsking: true },
  { page: 'has just closed', answer: () => Promise.reject(new Error('Closed')), isAsking: false },
])('when another page $page, the program asks before it ends: $isAsking', async ({ answer, isAsking }) => {
  // The first page has nothing to lose, so the result depends on the second alone. The promise
  // that never settles makes its case wait out the full patience of one second.
  const windows = [async () => false, answer].map(executeJavaScript => ({
    page: { executeJavaScript } as unknown as ShellPage,
  }));
  expect(await hasUnsavedChanges(windows)).toBe(isAsking);
});
