/*
 * Pins the order and size of the region lists, and how loosely opt-in regions are matched.
 */
import { expect, test } from 'vitest';
import { isOptInRegion, partitionRegions } from './awsRegions';

test('a region leads to all regions that its account can reach', () => {
  // The given region moves to the front and is not repeated at its usual place.
  expect(partitionRegions('cn-northwest-1')).toEqual(['cn-northwest-1', 'cn-north-1']);
  expect(partitionRegions('us-isob-east-1')).toEqual(['us-isob-east-1']);
  expect(partitionRegions('eu-west-1').slice(0, 2)).toEqual(['eu-west-1', 'af-south-1']);
  expect([partitionRegions('eu-west-1').length, partitionRegions().length]).toEqual([34, 34]);
});

test('opt-in regions are known in any spelling', () => {
  expect([' AF-South-1 ', 'us-east-1', '', undefined].map(isOptInRegion)).toEqual([true, false, false, false]);
});
