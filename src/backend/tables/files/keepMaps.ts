import {
  type Item,
  isAttributeValue,
  isMapTag,
  isPlainMap,
  isValueTag,
  type LosslessValue,
  onlyMemberOf,
} from '../../../shared/values';

/**
 * An item in which no map can be taken for a value in DynamoDB's own form, such as `{"S":"text"}`: files may have these
 * too, so whoever reads the file back would get the text instead of the map. Nearly all items come back as they are.
 */
export function keepMaps(item: LosslessValue): LosslessValue {
  return isPlainMap(item) ? keepInMembers(item) : keepMapsInValue(item);
}

/** The same for one attribute. */
export function keepMapsInValue(value: LosslessValue): LosslessValue {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return keepInList(value);
  // What else an object can stand for has a single member.
  if (onlyMemberOf(value) === undefined) return keepInMembers(value as Item);
  if (isMapTag(value)) {
    const members = keepInMembers(value.$map);
    return members === value.$map ? value : { $map: members };
  }
  if (isValueTag(value)) return value;
  const members = keepInMembers(value as Item);
  return isAttributeValue(members) ? { $map: members } : members;
}

function keepInList(list: LosslessValue[]): LosslessValue[] {
  let kept = list;
  for (let index = 0; index < list.length; index++) {
    const value = keepMapsInValue(list[index]!);
    if (value === list[index]) continue;
    if (kept === list) kept = list.slice();
    kept[index] = value;
  }
  return kept;
}

function keepInMembers(members: Item): Item {
  let kept = members;
  for (const name in members) {
    const member = members[name];
    if (typeof member !== 'object' || member === null) continue;
    const value = keepMapsInValue(member);
    if (value === member) continue;
    // A copy by spreading has "__proto__" as a member like any other, so that writing to it is safe.
    if (kept === members) kept = { ...members };
    kept[name] = value;
  }
  return kept;
}
