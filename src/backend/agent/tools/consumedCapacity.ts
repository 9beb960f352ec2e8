import type { ConsumedCapacity } from '../../../shared/protocol/tables';

/** All units that an answer reports; undefined when it reports none. */
export function consumedCapacity(answer: ConsumedCapacity | readonly ConsumedCapacity[] | undefined) {
  if (!answer) return undefined;
  const entries = [answer].flat() as ConsumedCapacity[];
  return entries.reduce((sum, { CapacityUnits }) => sum + (Number(CapacityUnits) || 0), 0);
}
