/*
 * Holds the table of attribute types and all translation between their names, their DynamoDB codes
 * and what users or files may call them. The lookup maps are derived from that one table, so a
 * type added there is known to each of them. Names of uncertain origin go through
 * normalizeAttributeType, which falls back to string instead of failing; code that must refuse
 * unknown codes checks DYNAMO_TYPE_CODES first.
 */
import type { AttributeType } from '../../../shared/values';
import type { DesignerAttributeType } from './types';

export interface AttributeTypeInfo {
  readonly type: DesignerAttributeType | 'template';
  /** How DynamoDB calls the type. */
  readonly code: AttributeType;
  readonly description: string;
  /**
   * Sets are edited as JSON like maps and lists, since JSON has no sets of its own.
   */
  readonly editor: 'text' | 'boolean' | 'null' | 'json';
  readonly inputKind?: 'text' | 'number';
}

/**
 * Checked against AttributeTypeInfo but keeps its literal types, so codes and names stay exact for
 * TypeScript.
 */
export const DESIGNER_ATTRIBUTE_TYPES = [
  { type: 'string', code: 'S', description: 'String', editor: 'text', inputKind: 'text' },
  { type: 'number', code: 'N', description: 'Number', editor: 'text', inputKind: 'number' },
  { type: 'boolean', code: 'BOOL', description: 'Boolean', editor: 'boolean' },
  { type: 'null', code: 'NULL', description: 'Null', editor: 'null' },
  { type: 'map', code: 'M', description: 'Map', editor: 'json' },
  { type: 'list', code: 'L', description: 'List', editor: 'json' },
  { type: 'stringSet', code: 'SS', description: 'String Set', editor: 'json' },
  { type: 'numberSet', code: 'NS', description: 'Number Set', editor: 'json' },
  { type: 'binary', code: 'B', description: 'Binary (base64)', editor: 'text', inputKind: 'text' },
  { type: 'binarySet', code: 'BS', description: 'Binary Set (base64)', editor: 'json' },
] as const satisfies readonly AttributeTypeInfo[];

/** The grid shows it as the type of a cell with a template. */
export const COMPOSITE_STRING_TYPE = {
  type: 'template',
  code: 'S',
  description: 'Composite String',
  editor: 'text',
  inputKind: 'text',
} as const satisfies AttributeTypeInfo;

/**
 * For telling an unknown code from "S", which the forgiving lookups below cannot do.
 */
export const DYNAMO_TYPE_CODES: ReadonlySet<string> = new Set(DESIGNER_ATTRIBUTE_TYPES.map(({ code }) => code));

const infos: ReadonlyMap<string, AttributeTypeInfo & { readonly type: DesignerAttributeType }> = new Map(
  DESIGNER_ATTRIBUTE_TYPES.map(info => [info.type, info]),
);
const typesByCode: ReadonlyMap<string, DesignerAttributeType> = new Map(
  DESIGNER_ATTRIBUTE_TYPES.map(({ code, type }) => [code, type]),
);
/** By codes and spelled names in small letters, without blanks: "ss", "stringset". */
const typesByWord: ReadonlyMap<string, DesignerAttributeType> = new Map([
  ...DESIGNER_ATTRIBUTE_TYPES.map(({ type, code }) => [code.toLowerCase(), type] as const),
  ...DESIGNER_ATTRIBUTE_TYPES.map(({ type }) => [type.toLowerCase(), type] as const),
]);

/** Understands type names, codes of DynamoDB and spelled names; whatever else is a string. */
export function normalizeAttributeType(name: unknown): DesignerAttributeType {
  // Accepts unknown because type names may come from parsed files.
  if (typeof name !== 'string') return 'string';
  // Exact names are taken first; only other spellings need the clean-up below.
  const known = infos.get(name);
  if (known) return known.type;
  // "Composite String" loses its first word and becomes "string", as a composite is a string cell
  // with a template.
  const word = name
    .replace(/composite/i, '')
    .trim()
    .toLowerCase();
  // Joins the two words of a set: "Number Set" arrives as "number set", becomes "numberset" and is
  // found as numberSet. A word that is not in the map, such as "date", gives string.
  return typesByWord.get(word.replace(/^(string|number|binary) set$/, '$1set')) ?? 'string';
}

export function attributeTypeInfo(name: unknown): AttributeTypeInfo & { readonly type: DesignerAttributeType } {
  // Cannot miss: normalizeAttributeType returns only types of the table from which this map was
  // built.
  return infos.get(normalizeAttributeType(name))!;
}

export function attributeTypeOfCode(code: string | undefined): DesignerAttributeType {
  // A missing code counts as S, and an unknown one gives string as well.
  return typesByCode.get(code || 'S') ?? 'string';
}

export function attributeCodeOfType(name?: string): AttributeType {
  // Without a name the answer is S, since an undefined name is taken for a string.
  return attributeTypeInfo(name).code;
}

/** What a cell of the type starts with. */
export function defaultAttributeValue(type: string): unknown {
  // Maps and lists are made anew on each call, so cells never share one.
  switch (normalizeAttributeType(type)) {
    case 'boolean':
      return true;
    case 'null':
      return null;
    case 'number':
      return 0;
    case 'map':
      return {};
    case 'string':
    case 'binary':
      return '';
    // Lists and all sets. A set that is still empty cannot be stored: coerceAttributeValue gives
    // an error for it and isCellExportable refuses it.
    default:
      return [];
  }
}
