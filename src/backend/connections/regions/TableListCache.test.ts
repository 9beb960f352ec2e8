/*
 * Checks that lists of tables are shared through a directory, by several instances and across
 * starts, without a flood of files or writes. `cache` is the instance under test, while `tables`
 * asks a new one each time, so its answers come from disk and not from memory.
 */
import { readdir, writeFile } from 'node:fs/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { createHome, type Home } from '../../../../test/support/home';
import { SharedRecords } from '../settings/SharedRecords';
import { TableListCache } from './TableListCache';

let home: Home;
let cache: TableListCache;

beforeEach(async () => {
  home = await createHome();
  cache = startInstance();
  return home.dispose;
});

/** Each has read what there was when it first asked, as instances of the program do. */
const startInstance = () => new TableListCache(new SharedRecords(() => home.path('lists')));
const tables = async (region: string, profile = 'dev') => (await startInstance().get(profile, region))?.tables;

test('tables that are created and deleted change the list of a region that is known', async () => {
  await cache.set('dev', 'eu-west-1', ['a', 'b']);
  // c is added, b is there already and a goes. us-east-1 has no list yet, and adding x must not
  // start one, since a list of one table would pass for the complete one.
  await Promise.all([
    cache.addTable('dev', 'eu-west-1', 'c'),
    cache.addTable('dev', 'eu-west-1', 'b'),
    cache.evictTable('dev', 'eu-west-1', 'a'),
    cache.addTable('dev', 'us-east-1', 'x'),
  ]);
  expect(await tables('eu-west-1')).toEqual(['b', 'c']);
  expect(await tables('us-east-1')).toBeUndefined();
});

test('two instances on one directory keep the regions of each other', async () => {
  const other = startInstance();
  // Both instances read the empty directory first, so what the other writes later is not in their
  // memory.
  await Promise.all([cache.get('dev', 'r0'), other.get('dev', 'r0')]);
  for (const region of ['r0', 'r1']) {
    await Promise.all([cache.set('dev', region, ['ours']), other.set('prod', region, ['theirs'])]);
  }
  // The later write wins for r0, while r1 keeps "ours": saving one region must not bring back or
  // drop another.
  await other.set('dev', 'r0', ['newer']);
  expect([await tables('r0'), await tables('r1')]).toEqual([['newer'], ['ours']]);
  expect([await tables('r0', 'prod'), await tables('r1', 'prod')]).toEqual([['theirs'], ['theirs']]);
});

test('many starts leave few files, also when several put them together at once', async () => {
  const storage = new SharedRecords(() => home.path('lists'));
  // The 50 rounds use 30 keys, r0 to r29. r20 is written at 20 and again at 50, so 50 must win;
  // r21 is written once, at 21.
  for (let time = 1; time <= 50; time += 1) {
    await storage.add(new Map([[`r${time % 30}`, time]]), 1_700_000_000_000 + time);
  }
  const read = await Promise.all([storage.read(), new SharedRecords(() => home.path('lists')).read()]);
  for (const records of [...read, await storage.read()]) {
    expect([records.size, records.get('r20'), records.get('r21')]).toEqual([30, 50, 21]);
  }
  expect((await readdir(home.path('lists'))).length).toBeLessThan(5);
});

test('hundreds of changes at once take few writes', async () => {
  // The spy still calls the real method, so the writes are counted and also reach the disk.
  const write = vi.spyOn(SharedRecords.prototype, 'add');
  await Promise.all(Array.from({ length: 300 }, (_, region) => cache.set('dev', `r${region}`, ['a'])));
  expect(write.mock.calls.length).toBeLessThan(5);
  expect(await tables('r299')).toEqual(['a']);
});

test('damaged entries and a broken store only cost the memory', async () => {
  const listedAt = '2026-01-01T00:00:00.000Z';
  const storage = new SharedRecords(() => home.path('lists'));
  await storage.add(new Map(Object.entries({ 'dev#a': { tables: ['t'], listedAt }, 'dev#b': { tables: 't' }, c: 1 })));
  const [name = ''] = await readdir(home.path('lists'));
  // A second file, its name changed to begin with 9, holds JSON that breaks off. The intact file
  // must still supply the tables of dev#a.
  await writeFile(home.path(`lists/9${name.slice(1)}`), '{"dev#a": {"tab');
  expect([await tables('a'), await tables('b')]).toEqual([['t'], undefined]);
  // /dev/null is no directory, so nothing can be stored below it. The set must resolve all the
  // same, and the same instance then answers from memory.
  const broken = new TableListCache(new SharedRecords(() => '/dev/null/nowhere'));
  await broken.set('dev', 'a', ['t']);
  expect(await broken.get('dev', 'a')).toMatchObject({ tables: ['t'] });
});
