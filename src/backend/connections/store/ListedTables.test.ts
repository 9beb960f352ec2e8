/*
 * Ties the life of a table object to the array of names in which it was found.
 */
import { expect, test } from 'vitest';
import type { AwsProfile, ProfileRegion } from '../types';
import { ListedTables } from './ListedTables';

test('a table is made once for each listing, since the next one may name another table', () => {
  const region: ProfileRegion = { name: 'eu-west-1', tables: ['orders'] };
  const profile: AwsProfile = { name: 'dev', regions: [region] };
  const tables = new ListedTables(() => new Map([['dev', profile]]));
  const first = tables.find(profile, region, 'orders');
  region.tables.push('users');
  expect(tables.find(profile, region, 'orders')).toBe(first);
  expect(tables.find(profile, region, 'gone')).toBeUndefined();
  // An equal name in a new array still makes a new table, whereas the push above left the array
  // the same.
  region.tables = ['orders'];
  expect(tables.find(profile, region, 'orders')).not.toBe(first);
});
