/*
 * Checks how tables are grouped by prefix and how regions become tree rows. Both results are
 * turned into short texts before they are compared, so an expectation reads like the tree itself.
 */
import { expect, test } from 'vitest';
import type { RegionRecord } from '../../../state/tabs';
import { groupByNamePrefix } from './groupByNamePrefix';
import { listTreeRows } from './treeRows';

const tablesOf = (names: string) => names.split(' ').map(tableName => ({ tableName }));
/**
 * Seven tables, one below the default `minTables` of 8; the second case adds `app-h` to reach it.
 */
const appTables = 'app-a app-b app-c app-d app-e app-f app-g';

// In the fourth case `-app` has nothing before its separator and `app-` nothing after it, so both
// stay with `x`. In the last, `app` and `App` count as two prefixes with two tables each, below
// the three that make a group.
test.each([
  ['too few tables', appTables, [appTables]],
  ['eight of a kind', `${appTables} app-h`, [`app: ${appTables} app-h`]],
  ['no prefix thrice', 'app-a app-b web-a b c d e f', ['app-a app-b web-a b c d e f']],
  [
    'groups first, in the order of their first tables',
    'x web.a app_a -app app- web-b web_c app.b app-c',
    ['web: web.a web-b web_c', 'app: app_a app.b app-c', 'x -app app-'],
  ],
  ['a prefix in its own letter case', 'app-a App-a App-b app-b c d e f', ['app-a App-a App-b app-b c d e f']],
])('tables are grouped by prefix: %s', (_case, names, blocks) => {
  const grouped = groupByNamePrefix(tablesOf(names)).map(({ prefix, tables }) => {
    const members = tables.map(({ tableName }) => tableName).join(' ');
    return prefix ? `${prefix}: ${members}` : members;
  });
  expect(grouped).toEqual(blocks);
});

/** The rows as an indented text. */
function draw(regions: RegionRecord[], content: Partial<Parameters<typeof listTreeRows>[0]> = {}): string[] {
  // Every region counts as open unless `content`, spread last, says otherwise.
  const openedRegions = regions.map(({ name }) => name);
  const defaults = { profileName: 'dev', filteredText: '', groupByPrefix: true, collapsedGroups: new Set<string>() };
  const rows = listTreeRows({ ...defaults, regions, openedRegions, ...content });
  // A loading row has an empty text, so its kind is printed instead.
  return rows.map(({ level, text, kind, position, siblings }) => {
    return `${'  '.repeat(level - 1)}${text || kind} ${position}/${siblings}`;
  });
}

test('an open region shows its groups and tables, as far as they pass the filter', () => {
  const region = { name: 'r1', tables: tablesOf('b app-1 app-2 app-3 c d e f') };
  const closed = { name: 'r2', tables: tablesOf('a') };
  const openedRegions = ['r1'];
  const group = ['    app-1 1/3', '    app-2 2/3', '    app-3 3/3'];
  // The group takes place 1 of 6, so the five single tables go on from 2.
  const others = ['  b 2/6', '  c 3/6', '  d 4/6', '  e 5/6', '  f 6/6'];
  expect(draw([region, closed], { openedRegions })).toEqual(['r1 1/2', '  app 1/6', ...group, ...others, 'r2 2/2']);
  expect(draw([region], { collapsedGroups: new Set(['r1/app']) })).toEqual(['r1 1/1', '  app 1/6', ...others]);
  // One table is left after filtering, too few to group, so it moves up to level 2.
  expect(draw([region], { filteredText: 'APP-2' })).toEqual(['r1 1/1', '  app-2 1/1']);
  // The filter is not trimmed: the space after `b` matches no name, yet the region keeps its row.
  expect(draw([region], { filteredText: 'b ' })).toEqual(['r1 1/1']);
});

// `draw` lists the region as open in both cases; `loading` alone makes the difference.
test('a region without a list cannot open, and one that loads its first says so', () => {
  const unlisted = { name: 'r', tables: [], pending: true };
  expect(draw([unlisted])).toEqual(['r 1/1']);
  expect(draw([{ ...unlisted, loading: true }])).toEqual(['r 1/1', '  loading 1/1']);
});
