import { type LosslessValue, mapMembersOf } from '../../../shared/values';

/** What a list or a map holds, with the last step of each path; nothing for every other value. */
export function membersByStep(value: LosslessValue | undefined): Map<string | number, LosslessValue> | undefined {
  if (Array.isArray(value)) return new Map(value.entries());
  const members = mapMembersOf(value);
  return members && new Map(Object.entries(members));
}
