import { expect, test } from 'vitest';
import { relativeTime } from './relativeTime';

const HOUR = 3600;

test.each([
  [-60, 'just now'],
  [30, 'just now'],
  [90, '2 min ago'],
  [3570, '1 h ago'],
  [47 * HOUR, '47 h ago'],
  [48 * HOUR, '2 d ago'],
  [90 * 24 * HOUR, '3 mo ago'],
])('%i seconds ago is "%s"', (seconds, text) => {
  const now = Date.parse('2026-01-01T00:00:00Z');
  expect(relativeTime(new Date(now - seconds * 1000).toISOString(), now)).toBe(text);
});

test('without a time there is no age', () => {
  expect([relativeTime(undefined), relativeTime('soon')]).toEqual(['', '']);
});
