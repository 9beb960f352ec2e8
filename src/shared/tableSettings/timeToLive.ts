import type { TimeToLiveStatus } from '../protocol/tableSettings';

/** Whether items expire, or will as soon as DynamoDB has switched it on. */
export function isTimeToLiveOn(status: TimeToLiveStatus | undefined): boolean {
  return status === 'ENABLED' || status === 'ENABLING';
}
