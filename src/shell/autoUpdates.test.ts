/*
 * Checks the stored switch for automatic updates against real files in a temporary directory, new
 * for each test. Reading must fall back to "on" for whatever is not a clear refusal.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { readAutoUpdatesSetting, writeAutoUpdatesSetting } from './autoUpdates';

let directory: string;
beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'updates-'));
});
afterEach(() => rm(directory, { recursive: true }));

test.each([
  { text: undefined, isOn: true },
  { text: '', isOn: true },
  { text: 'null', isOn: true },
  { text: '{"enabled": "false"}', isOn: true },
  { text: '{"enabled": false}', isOn: false },
])('updates are on ($isOn) when the file holds $text', async ({ text, isOn }) => {
  // Without a text no file is written, which covers the first start.
  if (text !== undefined) await writeFile(join(directory, 'auto-updates.json'), text);
  expect(readAutoUpdatesSetting(directory)).toBe(isOn);
});

test('only false turns them off', async () => {
  // This directory doesn't exist yet, so writing has to create it.
  const place = join(directory, 'new');
  writeAutoUpdatesSetting(false, place);
  expect(readAutoUpdatesSetting(place)).toBe(false);
  // Zero is falsy but not `false`, so it is stored as `true`.
  writeAutoUpdatesSetting(0, place);
  expect(await readFile(join(place, 'auto-updates.json'), 'utf8')).toBe('{\n  "enabled": true\n}');
});
