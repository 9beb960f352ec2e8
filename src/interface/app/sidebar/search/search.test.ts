/*
 * Pins down how a search text is parsed, how matches are scored and ordered, and which colour a
 * profile gets. Table entries are made from paths of the form profile#region#table, and results
 * are compared as paths in the order shown. The expected scores are exact, so a change to a weight
 * in the scoring shows up here.
 */
import { expect, test } from 'vitest';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { TableListEntry } from '../../../state/tabs';
import { fuzzyScore, termScore } from './fuzzyScore';
import { isProfileSearch, parseTableSearch } from './parseTableSearch';
import { profileColor } from './profileColor';
import { searchTablesAcrossProfiles } from './searchTablesAcrossProfiles';

function entry(path: string): TableListEntry {
  const { profileName: profile, region, tableName } = parseTablePath(path);
  return { tablePath: path, profile, region, tableName };
}

/**
 * Flattens the groups, so a test checks the order of the profiles and of the tables within them at
 * once.
 */
function find(text: string, paths: string[], options = {}): string[] {
  const { groups } = searchTablesAcrossProfiles(paths.map(entry), text, options);
  return groups.flatMap(({ tables }) => tables.map(({ tablePath }) => tablePath));
}

// Case and repeated blanks do not matter. A filter without a value sets nothing, and `a:b` stays a
// word because its prefix is no known filter.
test.each([
  ['@Prod  orders in:EU', { terms: ['orders'], profile: 'prod', region: 'eu' }],
  ['@a region:x @b in:y', { terms: [], profile: 'b', region: 'y' }],
  ['@ region: in: a:b', { terms: ['a:b'] }],
])('the search %j is read as its parts', (text, query) => {
  expect(parseTableSearch(text)).toEqual(query);
});

// "prod-orders" has 11 letters and the match at 5, a word start: 600 - 5 - 50 * 11/60 = 585.833.
// For "ordtbl" the letters skip 4 others and hit 2 word starts: 200 - 4 + 20 - 9.167 = 206.833.
test.each([
  ['Orders', 'orders', 1000],
  ['OrdersTable', 'orders', 781.667],
  ['prod-orders', 'orders', 585.833],
  ['userOrders', 'orders', 587.667],
  ['preorders', 'orders', 389.5],
  ['OrdersTable', 'ordtbl', 206.833],
  ['orders', 'xyz', 0],
  ['', 'x', 0],
  ['orders', '', 1],
])('%s scores for "%s" by how well it begins', (text, query, score) => {
  expect(fuzzyScore(text, query)).toBeCloseTo(score, 3);
});

// A name match earns 100 extra, hence 1100. "dev" begins the 24 letters of "dev / eu-west-1 /
// Orders": 800 - 100 * 24/60 = 760.
test('a table is found by its place too, but letters scattered over that do not count', () => {
  const orders = entry('dev#eu-west-1#Orders');
  expect(['orders', 'dev', 'eu-west-1', 'dwo'].map(term => termScore(orders, term))).toEqual([1100, 760, 574, 0]);
});

test('tables must match every word and filter', () => {
  const paths = ['prod-eu#eu-west-1#user-orders', 'prod-eu#us-east-1#orders', 'dev#eu-west-1#user-orders'];
  expect(find('orders user', paths)).toEqual([paths[0], paths[2]]);
  expect(find('@prod orders in:eu', paths)).toEqual([paths[0]]);
});

// "preorders" is the weakest match yet leads, as its profile is preferred. A bare "@" leaves no
// words to score, so name and region decide within a profile.
test('the preferred profile comes first, then the better match, then the name and the region', () => {
  const paths = ['b#r2#orders', 'b#r1#orders', 'b#r1#a-orders', 'a#r1#preorders'];
  expect(find('orders', paths, { firstProfile: 'a' })).toEqual([paths[3], paths[1], paths[0], paths[2]]);
  expect(find('@', paths, { firstProfile: 'a' })).toEqual([paths[3], paths[2], paths[1], paths[0]]);
});

test('of many matches the best 50 are shown and the rest is counted', () => {
  const paths = Array.from({ length: 60 }, (_, index) => `p${index % 2}#r#orders${index}`);
  expect(searchTablesAcrossProfiles(paths.map(entry), 'orders')).toMatchObject({ shown: 50, more: 10, total: 60 });
});

test('an "@" at the start asks for every profile', () => {
  expect([' @', '@dev', 'a@b', ''].map(isProfileSearch)).toEqual([true, true, false, false]);
});

// Fixed hues catch a change to the hash, which would recolour every profile.
test('a profile keeps its colour', () => {
  const hues = ['default', 'prod', 'dev'].map(name => profileColor(name));
  expect(hues).toEqual(['hsl(345, 55%, 48%)', 'hsl(167, 55%, 48%)', 'hsl(349, 55%, 48%)']);
});
