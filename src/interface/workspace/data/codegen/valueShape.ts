/*
 * Reduces values to shapes and joins the shapes of several values into one that fits them all.
 * `shapeOf` goes down through lists and maps, and `joinShapes` merges two results at a time, so
 * callers can fold over any number of items.
 */
import { isBinaryTag, isNumberTag, isSetTag, type LosslessValue, mapMembersOf } from '../../../../shared/values';

/** What values look like that stand in the same place of several items. */
export type ValueShape =
  | { kind: 'String' | 'Int' | 'Float' | 'Boolean' | 'null' | 'mixed' }
  | { kind: 'list'; member: ValueShape }
  | { kind: 'map'; fields: ReadonlyMap<string, ValueShape> };

/**
 * The neutral start of every join: joined with another shape it gives that shape. An empty list
 * therefore has members of kind null until a filled one joins it.
 */
const NOTHING: ValueShape = { kind: 'null' };
/**
 * The largest Int of GraphQL, which has 32 bits with a sign: 2147483647 is still an Int,
 * 2147483648 becomes a Float.
 */
const MAX_INT = 2 ** 31 - 1;

export function shapeOf(value: LosslessValue): ValueShape {
  if (value === null) return NOTHING;
  if (typeof value === 'string' || isBinaryTag(value)) return { kind: 'String' };
  if (typeof value === 'boolean') return { kind: 'Boolean' };
  if (typeof value === 'number')
    return { kind: Number.isInteger(value) && Math.abs(value) <= MAX_INT ? 'Int' : 'Float' };
  if (isNumberTag(value)) return { kind: 'Float' };
  // Tags are objects as well, so they must be recognised before the value is taken for a map.
  if (isSetTag(value)) return listShape(value.$set);
  if (Array.isArray(value)) return listShape(value);
  const fields = Object.entries(mapMembersOf(value) ?? {});
  return { kind: 'map', fields: new Map(fields.map(([name, member]) => [name, shapeOf(member)])) };
}

function listShape(members: readonly LosslessValue[]): ValueShape {
  return { kind: 'list', member: members.map(shapeOf).reduce(joinShapes, NOTHING) };
}

/** The narrowest shape that both fit. */
export function joinShapes(a: ValueShape, b: ValueShape): ValueShape {
  if (a.kind === 'null') return b;
  if (b.kind === 'null') return a;
  if (a.kind === 'list' && b.kind === 'list') return { kind: 'list', member: joinShapes(a.member, b.member) };
  if (a.kind === 'map' && b.kind === 'map') {
    const fields = new Map(a.fields);
    // A field that `a` lacks counts as null and takes the shape from `b`; fields only in `a` stay
    // as they are. Being absent from some items thus leaves no trace in the shape.
    for (const [name, shape] of b.fields) fields.set(name, joinShapes(fields.get(name) ?? NOTHING, shape));
    return { kind: 'map', fields };
  }
  if (a.kind === b.kind) return a;
  const isNumber = ({ kind }: ValueShape) => kind === 'Int' || kind === 'Float';
  // Int with Float widens to Float, while String with a list gives mixed. Once mixed, a shape
  // stays so whatever joins it.
  return { kind: isNumber(a) && isNumber(b) ? 'Float' : 'mixed' };
}
