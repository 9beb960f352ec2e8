import { formatJsonPath } from '../../../shared/text/documentPath';
import {
  type AttributeType,
  attributeTypeOf,
  displayValue,
  type Item,
  type ItemPath,
  type LosslessValue,
  mapMembersOf,
  ownMember,
} from '../../../shared/values';
import { flattenJsonPaths } from '../../workspace';

const MAX_PATHS = 5_000;
const MAX_VALUES = 100_000;
const MAX_VALUES_OF_ITEM = 5_000;
const MAX_EXAMPLES = 3;
const MAX_EXAMPLE_LENGTH = 120;

/** What was seen at one path, counted in items. */
export interface ObservedPath {
  /** As in orders[*].total, with one path for all elements of a list. */
  path: string;
  present: number;
  missing: number;
  types: Map<AttributeType, number>;
  examples: string[];
}

export interface SchemaAnalysis {
  attributes: ObservedPath[];
  /** The last one possibly in part. */
  analyzedCount: number;
  /** There was too much to look at everything. */
  truncated: boolean;
}

/** Finds out what items really hold. Takes at most a moment, however much that is. */
export function analyzeSchemaSample(items: readonly Item[]): SchemaAnalysis {
  const paths = new Map<string, ObservedPath>();
  let analyzedCount = 0;
  let valuesLeft = MAX_VALUES;
  let truncated = false;
  for (const item of items) {
    const { nodes, ...flattened } = flattenJsonPaths(item, Math.min(MAX_VALUES_OF_ITEM, valuesLeft));
    valuesLeft -= nodes.length;
    const seenPaths = new Set<string>();
    const seenTypes = new Set<string>();
    truncated = flattened.truncated || valuesLeft === 0;
    for (const { path, value, type } of nodes) {
      const name = formatObservedPath(path);
      const known = paths.get(name);
      if (!known && paths.size === MAX_PATHS) {
        truncated = true;
        break;
      }
      const observed = known ?? { path: name, present: 0, missing: 0, types: new Map(), examples: [] };
      paths.set(name, observed);
      if (!seenPaths.has(name)) observed.present += 1;
      seenPaths.add(name);
      const typeHere = `${type} ${name}`;
      if (!seenTypes.has(typeHere)) observed.types.set(type, (observed.types.get(type) ?? 0) + 1);
      seenTypes.add(typeHere);
      addExample(observed.examples, value);
    }
    analyzedCount += 1;
    if (truncated) break;
  }
  const { compare } = new Intl.Collator();
  const attributes = [...paths.values()].sort((a, b) => compare(a.path, b.path));
  for (const observed of attributes) observed.missing = analyzedCount - observed.present;
  return { attributes, analyzedCount, truncated };
}

function formatObservedPath(path: ItemPath): string {
  return path
    .map((step, index) => {
      if (typeof step === 'number') return '[*]';
      const name = formatJsonPath([step]);
      return index === 0 || name.startsWith('[') ? name : `.${name}`;
    })
    .join('');
}

function addExample(examples: string[], value: LosslessValue): void {
  if (examples.length === MAX_EXAMPLES) return;
  const example = exampleOf(value);
  if (!examples.includes(example)) examples.push(example);
}

function exampleOf(value: LosslessValue): string {
  if (Array.isArray(value)) return `[${value.length} elements]`;
  const members = mapMembersOf(value);
  if (members) return `{${Object.keys(members).length} attributes}`;
  return displayValue(value).slice(0, MAX_EXAMPLE_LENGTH);
}

/*
 * Tables often hold several kinds of items, which one attribute tells apart.
 */

const ENTITY_TYPES: readonly AttributeType[] = ['S', 'N', 'BOOL', 'B'];

/** The attributes that may tell kinds of items apart. */
export function entityAttributesOf(items: readonly Item[]): string[] {
  const names = items.flatMap(item =>
    Object.entries(item).flatMap(([name, value]) => (ENTITY_TYPES.includes(attributeTypeOf(value)) ? name : [])),
  );
  return [...new Set(names)].sort();
}

/** The kind of an item, as the user reads it. */
export function entityOf(item: Item, attribute: string): string {
  const value = ownMember(item, attribute);
  return value === undefined ? '(missing)' : `${attributeTypeOf(value)}: ${displayValue(value)}`;
}

/** How many items there are of each kind, in the order in which the kinds appear. */
export function countEntities(items: readonly Item[], attribute: string): Map<string, number> {
  const counts = new Map<string, number>();
  for (const item of items) {
    const entity = entityOf(item, attribute);
    counts.set(entity, (counts.get(entity) ?? 0) + 1);
  }
  return counts;
}
