import { beforeEach, expect, test, vi } from 'vitest';
import { createHome } from '../../../../test/support/home';
import { type KeyValueStore, openKeyValueStore } from '../settings/openKeyValueStore';
import { TableListCache } from './TableListCache';

let storage: KeyValueStore;
let cache: TableListCache;

beforeEach(async () => {
  const home = await createHome();
  storage = openKeyValueStore(home.directory);
  cache = new TableListCache(storage);
  return home.dispose;
});

const afterRestart = () => new TableListCache(storage);
const tables = async (region: string) => (await afterRestart().get('dev', region))?.tables;

test('tables that are created and deleted change the list of a region that is known', async () => {
  await cache.set('dev', 'eu-west-1', ['a', 'b']);
  await Promise.all([
    cache.addTable('dev', 'eu-west-1', 'c'),
    cache.addTable('dev', 'eu-west-1', 'b'),
    cache.evictTable('dev', 'eu-west-1', 'a'),
    cache.addTable('dev', 'us-east-1', 'x'),
  ]);
  expect(await tables('eu-west-1')).toEqual(['b', 'c']);
  expect(await tables('us-east-1')).toBeUndefined();
});

test('the region that was listed longest ago makes room for the 2001st', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  for (let region = 0; region < 2000; region += 1) {
    vi.setSystemTime(region);
    void cache.set('dev', `r${region}`, []);
  }
  vi.setSystemTime(3000);
  await cache.set('dev', 'r0', ['again']);
  await afterRestart().set('dev', 'r2000', []);
  vi.useRealTimers();
  expect([await tables('r0'), await tables('r1'), await tables('r2')]).toEqual([['again'], undefined, []]);
});

test('hundreds of changes at once take few writes', async () => {
  const write = vi.spyOn(storage, 'setItem');
  await Promise.all(Array.from({ length: 300 }, (_, region) => cache.set('dev', `r${region}`, ['a'])));
  expect(write.mock.calls.length).toBeLessThan(5);
  expect(await tables('r299')).toEqual(['a']);
});

test('damaged entries and a broken store only cost the memory', async () => {
  const listedAt = '2026-01-01T00:00:00.000Z';
  await storage.setItem('tableListCache', { 'dev#a': { tables: ['t'], listedAt }, 'dev#b': { tables: 't' }, c: 1 });
  expect([await tables('a'), await tables('b')]).toEqual([['t'], undefined]);
  const broken = new TableListCache(openKeyValueStore('/dev/null/nowhere'));
  await broken.set('dev', 'a', ['t']);
  expect(await broken.get('dev', 'a')).toMatchObject({ tables: ['t'] });
});
