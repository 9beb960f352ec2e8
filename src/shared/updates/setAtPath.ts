/*
 * Writes or removes one value deep in an item by copying the maps and lists along the path;
 * everything beside the path is shared with the old item, which stays as it was. setAtPath and
 * setInside call each other for maps, and setInList takes the steps that are numbers. Removing a
 * place that does not exist changes nothing, while setting a value below a missing place throws.
 */
import { type Item, type ItemPath, type LosslessValue, mapMembersOf, mapOf, ownMember } from '../values';
import { UnsupportedUpdateError } from './UnsupportedUpdateError';

/** A copy of the item with the value at the path; without a value the place is removed. */
export function setAtPath(item: Item, path: ItemPath, value: LosslessValue | undefined): Item {
  // The cast checks nothing: callers must pass at least one step, and the first must be a name.
  const [name, ...inside] = path as [string, ...ItemPath];
  if (inside.length === 0) return withMember(item, name, value);
  const member = ownMember(item, name);
  if (member === undefined) {
    if (value === undefined) return item;
    throw new UnsupportedUpdateError(`Cannot set a nested value: "${name}" does not exist on the item.`);
  }
  return { ...item, [name]: setInside(member, inside, value) };
}

function withMember(members: Item, name: string, value: LosslessValue | undefined): Item {
  if (value !== undefined) return { ...members, [name]: value };
  const { [name]: _removed, ...others } = members;
  return others;
}

function setInside(container: LosslessValue, path: ItemPath, value: LosslessValue | undefined): LosslessValue {
  if (typeof path[0] === 'number') return setInList(container, path, value);
  const members = mapMembersOf(container);
  // A map may come wrapped as $map, so it is opened first and wrapped again only if its new
  // members need it.
  if (members) return mapOf(setAtPath(members, path, value));
  if (value === undefined) return container;
  throw new UnsupportedUpdateError('A name was used on a value that is not a map.');
}

function setInList(list: LosslessValue, path: ItemPath, value: LosslessValue | undefined): LosslessValue {
  if (!Array.isArray(list)) {
    if (value === undefined) return list;
    throw new UnsupportedUpdateError('A list index was used on a value that is not a list.');
  }
  const [position, ...inside] = path as [number, ...ItemPath];
  const element = list[position];
  if (inside.length === 0) {
    // Later elements move down: removing 0 and then 1 from [a, b, c] leaves [b].
    if (value === undefined) return list.toSpliced(position, 1);
    // A position past the end appends without a gap, so 7 on [a, b] gives [a, b, value]; list.with
    // would throw there.
    return element === undefined ? [...list, value] : list.with(position, value);
  }
  if (element === undefined) {
    if (value === undefined) return list;
    throw new UnsupportedUpdateError('Cannot set a nested value below a missing list element.');
  }
  return list.with(position, setInside(element, inside, value));
}
