/*
 * Checks that base64 made with Buffer and base64 made with btoa and atob agree.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { base64ToBytes, bytesToBase64 } from './index';

afterEach(() => vi.unstubAllGlobals());

test('the page, which has no Buffer, reads and writes the same base64 as the backend', async () => {
  // More than three chunks of 0x8000 bytes, so joining them is tested too.
  const bytes = Uint8Array.from({ length: 100_000 }, (_, index) => (index * 7919) >> 3);
  const base64 = bytesToBase64(bytes);
  expect(bytesToBase64(base64ToBytes(base64))).toBe(base64);
  // Buffer is read once on loading, so the module must load again after this.
  vi.stubGlobal('Buffer', undefined);
  vi.resetModules();
  const page = await import('./binary');
  expect(page.bytesToBase64(bytes)).toBe(base64);
  expect(page.bytesToBase64(page.base64ToBytes(base64))).toBe(base64);
});
