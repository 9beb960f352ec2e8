/*
 * Holds a fixed table of region names with their opt-in status and answers region listings from
 * such a table, one page at a time. The caller passes the table in, so a test can use one that
 * differs from the default.
 */
import type { AwsCall, Members } from '../awsCall';
import { pageOf } from '../paging';

export type RegionStatus = 'ENABLED' | 'ENABLED_BY_DEFAULT' | 'DISABLED';

/** The regions of an account that has not opted in to any. */
export const DEFAULT_REGIONS: Readonly<Record<string, RegionStatus>> = {
  ...statusOf(
    'ENABLED_BY_DEFAULT',
    'us-east-1 us-east-2 us-west-1 us-west-2 ca-central-1 sa-east-1 eu-west-1 eu-west-2 eu-west-3 eu-central-1 eu-north-1 ' +
      'ap-northeast-1 ap-northeast-2 ap-northeast-3 ap-south-1 ap-southeast-1 ap-southeast-2',
  ),
  ...statusOf(
    'DISABLED',
    'af-south-1 ap-east-1 ap-east-2 ap-south-2 ap-southeast-3 ap-southeast-4 ap-southeast-5 ap-southeast-6 ap-southeast-7 ' +
      'ca-west-1 eu-south-1 eu-south-2 eu-central-2 il-central-1 me-south-1 me-central-1 mx-central-1',
  ),
};

export function listRegions(regions: Readonly<Record<string, RegionStatus>>, { input }: AwsCall): Members {
  // Without this filter every region matches, while an empty list matches none.
  const statuses = input.RegionOptStatusContains as string[] | undefined;
  const matching = Object.entries(regions)
    .filter(([, status]) => !statuses || statuses.includes(status))
    .map(([RegionName, RegionOptStatus]) => ({ RegionName, RegionOptStatus }));
  // The token is an offset into the filtered list, so a follow-up call must repeat the same
  // filter.
  const { page, next } = pageOf(matching, Number(input.NextToken ?? 0), Number(input.MaxResults ?? 50));
  return { Regions: page, ...(next && { NextToken: String(next) }) };
}

/**
 * Splits at single spaces, which is why the joined literals above end their first part with one.
 * Being a hoisted declaration, it can be called while the constant above is set up.
 */
function statusOf(status: RegionStatus, names: string): Record<string, RegionStatus> {
  return Object.fromEntries(names.split(' ').map(name => [name, status]));
}
