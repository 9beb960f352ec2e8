/*
 * Checks which storage keys are exported, replaced or reset, how writes behave when room runs out,
 * and which settings may travel between machines. The key tests plant entries by their raw names
 * and compare the lists that the rules of pageStorage yield. The test of a full storage swaps
 * setItem for one with a limit, and its steps build on each other.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pageStorage } from '../pageStorage';
import { firstStorageFailure, writeTogether } from './browserStorage';
import { exportedSettings, importedSettings } from './portableSettings';
import { exportedKeys, replacedKeys, resetPageStorage, storedNames } from './storedEntries';

/**
 * Ends like a key of designer queries, so every key built from it could be claimed by two entries.
 */
const QUERIES = 'dev#eu-west-1#saved-queries';

beforeEach(() => localStorage.clear());

/** A storage with room for so many characters. */
function limitStorage(characters: number) {
  // Taken before the spy is set, or the call below would run into the spy again.
  const setItem = Storage.prototype.setItem;
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    // Only values count, not keys, and the entry being overwritten is left out because its old
    // text makes way.
    const used = Object.keys(this).reduce((sum, name) => sum + (name === key ? 0 : this.getItem(name)!.length), 0);
    if (used + text.length > characters) throw new DOMException('Full', 'QuotaExceededError');
    setItem.call(this, key, text);
  });
}

test('a table, profile or model called "…-queries" is not taken for access patterns of the designer', () => {
  const exported = [
    `FAVOURITES_${QUERIES}`,
    `DEFAULT_${QUERIES}`,
    `QUERY_PARAMS_${QUERIES}`,
    'model##shop-queries',
    'shop-queries',
  ];
  const own = [`sorvanta.itemHistory:${QUERIES}`, `sorvanta.jsonColumns:${QUERIES}`, 'OPENED_TABLES_my-queries'];
  for (const key of [...exported, ...own, 'sorvantaHistory', 'SORVANTA_SETTINGS', 'foreign']) {
    localStorage.setItem(key, '[]');
  }
  // Single entries such as the settings are exported too, but only families are cleared before an
  // import.
  expect(replacedKeys().toSorted()).toEqual(exported.toSorted());
  expect(exportedKeys().toSorted()).toEqual([...exported, 'sorvantaHistory', 'SORVANTA_SETTINGS'].toSorted());
  expect(storedNames(pageStorage.designerQueries)).toEqual(['shop']);
  // This key also ends in "-queries", but the model family comes first among the entries and so
  // owns it.
  expect(storedNames(pageStorage.designerModel)).toEqual(['shop-queries']);
});

test('a reset removes settings, and nothing that the user made', () => {
  const kept = ['FAVOURITES_a', 'DEFAULT_a', 'model##a', 'a-queries', 'sorvanta.itemHistory:a', 'OPENED_TABLES_a'];
  const removed = [
    'SORVANTA_SETTINGS',
    'sorvantaHistory',
    'filterValues',
    'user_theme',
    'hideWelcomePage',
    'lastState',
  ];
  for (const key of [...kept, ...removed]) localStorage.setItem(key, '1');
  resetPageStorage();
  expect(Object.keys(localStorage).toSorted()).toEqual(kept.toSorted());
});

test('a full storage stops only what was to be kept, and changes all entries or none', async () => {
  const favorites = pageStorage.favorites.of('a');
  favorites.save([{ id: '1', name: 'One', params: {} }]);
  localStorage.setItem('model##shop', 'x'.repeat(60));
  // The favorite takes 37 characters and the model 60, so 23 are left and each text of 50 is
  // refused.
  limitStorage(120);
  expect(pageStorage.tableFilter.write('x'.repeat(50))).toBe(false);
  expect(() => pageStorage.jsonColumns.of('a').save([['x'.repeat(50)]])).toThrow('storage is full');
  await expect(firstStorageFailure).resolves.toMatchObject({ name: 'QuotaExceededError' });

  const before = { ...localStorage };
  const [small, large] = ['y'.repeat(10), 'y'.repeat(90)];
  // Even with the favorite gone, 10 + 120 is over 120, so all three entries must return to their
  // former state.
  expect(
    writeTogether(
      new Map([
        ['FAVOURITES_a', undefined],
        ['model##shop', small],
        ['model##new', 'y'.repeat(120)],
      ]),
    ),
  ).toBe(false);
  expect({ ...localStorage }).toEqual(before);
  // The favorite stays this time: 37 + 90 is already too much.
  expect(
    writeTogether(
      new Map([
        ['model##new', large],
        ['model##shop', small],
      ]),
    ),
  ).toBe(false);
  // 90 + 10 fits, but only because the old texts are removed before the first new one is written.
  expect(
    writeTogether(
      new Map([
        ['model##new', large],
        ['FAVOURITES_a', undefined],
        ['model##shop', small],
      ]),
    ),
  ).toBe(true);
  expect({ ...localStorage }).toEqual({ 'model##new': large, 'model##shop': small });
  vi.restoreAllMocks();
});

test('settings travel without secrets, and are taken over without what belongs to another machine', () => {
  const settings = {
    port: 1,
    proxy: 'http://ann:p@ss/word@proxy:8080',
    localEndpoints: ['http://localhost:8000', 'ann:secret@db:1'],
    overrideAccessKey: 'a',
    myToken: 'b',
    maxSockets: 5,
  };
  // The password holds an "@" itself, so everything up to the last one is cut, and the scheme is
  // kept.
  const exported = {
    port: 1,
    proxy: 'http://proxy:8080',
    localEndpoints: ['http://localhost:8000', 'db:1'],
    maxSockets: 5,
  };
  expect(exportedSettings(settings)).toEqual(exported);
  // Import drops proxy and maxSockets as well, but takes the endpoints over unchanged, users
  // included.
  expect(importedSettings(settings)).toEqual({ port: 1, localEndpoints: settings.localEndpoints });
});
