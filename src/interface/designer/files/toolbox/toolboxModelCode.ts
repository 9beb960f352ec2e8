/*
 * Writes a designer model as the text of a JavaScript module with one dynamodb-toolbox Table and
 * an Entity for each entity type. The table and the entities are built as separate pieces of text,
 * which are joined and laid out by formatJavaScript at the end, so the pieces need no indentation.
 * Both sides get the table's variable name from tableName, which keeps the reference in each
 * entity valid. A templated attribute is written either as a composite, which the library joins
 * itself, or as a default function that calls joinParts.
 */
import { formatJavaScript } from '../../../utils/formatJavaScript';
import {
  attributeTypeInfo,
  type DesignerIndex,
  type DesignerModel,
  type EntityModel,
  entityModels,
  type Placeholder,
} from '../../model';
import { type TemplatePart, templatedAttributesOf } from './keyTemplates';
import { capitalized, toolboxIdentifier, withoutReservedWord } from './toolboxIdentifier';

const HEADER = `import { Table, Entity } from "dynamodb-toolbox";
import DynamoDB from "aws-sdk/clients/dynamodb";

const DocumentClient = new DynamoDB.DocumentClient();`;

/**
 * joinParts("user", 7) gives "user#7", while joinParts("user", undefined) gives undefined and not
 * "user#undefined", so the library can report a required key as missing.
 */
const JOIN_PARTS = `// Gives nothing as long as a part is missing.
const joinParts = (...parts) => parts.includes(undefined) ? undefined : parts.join("#");`;

/** The model as a source file for the library dynamodb-toolbox. */
export function toolboxModelCode(model: DesignerModel): Promise<string> {
  const entities = toolboxEntitiesCode(model);
  // The entities are written first because their text shows whether the helper is needed.
  const helper = entities.includes('joinParts(') ? [JOIN_PARTS] : [];
  return formatJavaScript([HEADER, ...helper, toolboxTableCode(model), entities].join('\n\n'));
}

function tableName({ modelName }: DesignerModel): string {
  return withoutReservedWord(toolboxIdentifier(modelName, 'model'));
}

function toolboxTableCode(model: DesignerModel): string {
  // The first index is the table's own key and has to exist; the rest are written as secondary
  // indexes.
  const [key, ...others] = model.indexes;
  const indexes = Object.fromEntries(others.map(index => [index.name, keyOf(index)]));
  const { partitionKey, sortKey } = keyOf(key!);
  return [
    `const ${tableName(model)} = new Table({`,
    `name: ${JSON.stringify(model.modelName)},`,
    '',
    `partitionKey: ${JSON.stringify(partitionKey)},`,
    ...(sortKey ? [`sortKey: ${JSON.stringify(sortKey)},`] : []),
    ...(others.length > 0 ? ['', `indexes: ${JSON.stringify(indexes, null, 2)},`] : []),
    '',
    'DocumentClient,',
    '});',
  ].join('\n');
}

function keyOf({ hash, sort }: DesignerIndex): { partitionKey: string; sortKey?: string } {
  return { partitionKey: hash, ...(sort && { sortKey: sort }) };
}

function toolboxEntitiesCode(model: DesignerModel): string {
  const table = tableName(model);
  // Table and entities are constants in one scope, so the table's name counts as taken from the
  // start.
  const taken = new Set([table]);
  return entityModels(model)
    .map(entity => {
      // The order matters: "table" is harmless until it is capitalized, so the reserved words are
      // checked after that, giving "Table_". Looking for a free name comes last, on the final
      // spelling.
      const name = freeName(withoutReservedWord(capitalized(toolboxIdentifier(entity.type, 'entity'))), taken);
      taken.add(name);
      return [
        `const ${name} = new Entity({`,
        `name: ${JSON.stringify(entity.type)},`,
        '',
        'attributes: {',
        ...attributeLines(entity, model.indexes[0]!),
        '},',
        '',
        `table: ${table},`,
        '});',
      ].join('\n');
    })
    .join('\n\n');
}

/**
 * Counting starts at 2, so equal names become OrderItem, OrderItem2 and OrderItem3.
 */
function freeName(wanted: string, taken: ReadonlySet<string>): string {
  let name = wanted;
  for (let number = 2; taken.has(name); number++) name = wanted + number;
  return name;
}

function attributeLines(entity: EntityModel, { hash, sort }: DesignerIndex): string[] {
  const keyNames = new Set([hash, ...(sort ? [sort] : [])]);
  const { composites, computed } = templatedAttributesOf(entity, keyNames);
  const parts = [...computed.values()].flat();
  // Text parts of a template are constants; only placeholders name an attribute.
  const needed = parts.flatMap(part => (typeof part === 'string' ? [] : part.attribute));
  // The library wants the keys, and every attribute that a function reads.
  const names = new Set([...Object.keys(entity.attributes), ...composites.keys(), ...needed, ...keyNames]);
  // The set keeps the order of first appearance, so the row's own attributes lead, and one that is
  // also a key or a placeholder is written once.
  return [...names].map(name => {
    const composite = composites.get(name);
    const template = computed.get(name);
    const definition = {
      ...toolboxAttributeType(entity.attributes[name]?.type),
      ...(name === hash && { partitionKey: true }),
      ...(name === sort && { sortKey: true }),
    };
    // The braces come off so that a default can follow the members. It is a function, which JSON
    // cannot hold.
    const members = JSON.stringify(definition).slice(1, -1);
    const code = template ? `{ ${members}, default: (data) => ${joinCode(template)} }` : `{ ${members} }`;
    return `${propertyName(name)}: ${composite ? JSON.stringify(composite) : code},`;
  });
}

function toolboxAttributeType(type: string | undefined): { type: string; setType?: string } {
  const name = attributeTypeInfo(type).type;
  switch (name) {
    case 'stringSet':
    case 'numberSet':
    case 'binarySet':
      // Cutting off "Set" leaves the type of the members: "stringSet" gives "string".
      return { type: 'set', setType: name.slice(0, -3) };
    case 'null':
      return { type: 'string' };
    default:
      return { type: name };
  }
}

function joinCode(parts: readonly TemplatePart[]): string {
  return `joinParts(${parts.map(part => (typeof part === 'string' ? JSON.stringify(part) : valueCode(part))).join(', ')})`;
}

function valueCode({ attribute, path }: Placeholder): string {
  // The path city in address gives data["address"]?.["city"]. A missing map thus yields undefined,
  // which joinParts recognizes, where a plain access would throw.
  return `data[${JSON.stringify(attribute)}]${path.map(step => `?.[${JSON.stringify(step)}]`).join('')}`;
}

function propertyName(name: string): string {
  // Written plainly, it would be no attribute.
  if (name === '__proto__') return '["__proto__"]';
  // A name such as created-at is no identifier and needs its quotes.
  return /^[A-Za-z_$][A-Za-z0-9_$]*$/.test(name) ? name : JSON.stringify(name);
}
