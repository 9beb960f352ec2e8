/*
 * Checks that each region lands in the right count. The failures are built by the real
 * toProfileLoadError, so the test also covers how AWS error codes become the codes and categories
 * that are counted.
 */
import { expect, test } from 'vitest';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import type { ProfileRegion } from '../types';
import { summarizeRegionLoads } from './summarizeRegionLoads';

/**
 * Puts the code on a plain Error, so that classification has only the code and the message to go
 * by.
 */
function failed(code: string, message = ''): ProfileRegion {
  const failure = Object.assign(new Error(message), { code });
  const context = { profile: 'dev', region: 'eu-west-1', operation: 'load-region' as const };
  return { name: 'eu-west-1', tables: [], error: toProfileLoadError(failure, context) };
}

test('every region that was asked for is counted once, by how it ended', () => {
  const regions: ProfileRegion[] = [
    { name: 'a', tables: [] },
    { name: 'b', tables: [], pending: true },
    { name: 'c', tables: [], disabled: true },
    failed('OptInRequired'),
    failed('RegionDisabledException', 'STS is not activated in this region'),
    failed('ExpiredToken'),
    failed('ExpiredToken'),
    failed('AccessDeniedException'),
  ];
  // Eight regions give a total of seven, because the pending one is left out. The disabled two are
  // the flagged region and OptInRequired, and dev is listed once despite two expired tokens.
  expect(summarizeRegionLoads([{ name: 'dev', regions }])).toEqual({
    loadedRegions: 1,
    disabledRegions: 2,
    stsDisabledRegions: 1,
    credentialFailures: 2,
    otherFailures: 1,
    credentialFailureProfiles: ['dev'],
  });
});
