import type { Item } from '../../../../shared/values';
import { joinShapes, shapeOf, type ValueShape } from './valueShape';

/** Stands for values that no type of the language describes. */
const ANY_VALUE = 'JSON';

/** Types for a server that answers with such items. Fails with a sentence for the user when there are none. */
export function generateGraphQLSchema(items: Item | readonly Item[], typeName = 'SorvantaGeneratedType'): string {
  const [first, ...others] = [items].flat().map(item => shapeOf({ $map: item }));
  if (!first) throw new Error('Select at least one item to generate a GraphQL schema.');
  const types = new Map<string, string>();
  const rootType = addType(types, typeName, others.reduce(joinShapes, first));
  const isAnyUsed = rootType === ANY_VALUE || [...types.values()].some(type => type.includes(`: ${ANY_VALUE}`));
  return [...(isAnyUsed ? [`scalar ${ANY_VALUE}`] : []), ...[...types.values()].toReversed()].join('\n\n').concat('\n');
}

/** Gives the name of the type for the shape, which `types` has then, and all that it needs. */
function addType(types: Map<string, string>, name: string, shape: ValueShape): string {
  if (shape.kind === 'list') return `[${addType(types, name, shape.member)}]`;
  if (shape.kind === 'null' || shape.kind === 'mixed') return ANY_VALUE;
  if (shape.kind !== 'map') return shape.kind;
  // The language has no types without fields.
  if (shape.fields.size === 0) return ANY_VALUE;
  const typeName = freeName(types, name);
  types.set(typeName, '');
  const fields = new Map<string, string>();
  for (const [attribute, field] of shape.fields) {
    const fieldName = freeName(fields, validName(attribute));
    fields.set(fieldName, addType(types, typeName + capitalized(fieldName), field));
  }
  types.delete(typeName);
  types.set(typeName, `type ${typeName} {\n${[...fields].map(([field, type]) => `  ${field}: ${type}`).join('\n')}\n}`);
  return typeName;
}

function validName(attribute: string): string {
  const name = attribute.replace(/\W/g, '_');
  return /^[A-Za-z_]/.test(name) ? name : `_${name}`;
}

function freeName(taken: ReadonlyMap<string, unknown>, name: string): string {
  let free = name;
  for (let count = 2; taken.has(free); count++) free = `${name}${count}`;
  return free;
}

function capitalized(name: string): string {
  return name.charAt(0).toUpperCase() + name.slice(1);
}
