/*
 * Writes nested values as the lines of a YAML block. The walk is recursive, with two more spaces
 * at each level, and leaves texts without quotes only where they cannot be read as anything else.
 */
import { quotedLiteral } from './templateParts';

export type YamlValue =
  string | number | boolean | undefined | readonly YamlValue[] | { readonly [key: string]: YamlValue };

/**
 * Must start with a letter or underscore and not end in a colon, which would make it a key.
 * "AWS::DynamoDB::Table" stays plain; "a: b" has a space and gets quotes.
 */
const PLAIN_TEXT = /^[A-Za-z_][\w./:-]*(?<!:)$/;
/** YAML takes them for something else than a text. */
const RESERVED_WORDS = /^(?:true|false|yes|no|null|on|off)$/i;

/** The lines of a value. Members without a value are left out. */
export function toYamlLines(value: YamlValue, indent = 0): string[] {
  const margin = ' '.repeat(indent);
  if (isList(value)) {
    return value.flatMap(element => {
      if (typeof element !== 'object') return [`${margin}- ${yamlScalar(element)}`];
      // The dash takes the place of the first line's margin, so { Key: 'a', Value: 'b' } becomes
      // "- Key: a" and "  Value: b", aligned.
      const [first = '', ...others] = toYamlLines(element, indent + 2);
      return [`${margin}- ${first.trimStart()}`, ...others];
    });
  }
  if (typeof value !== 'object') return [margin + yamlScalar(value)];
  return Object.entries(value).flatMap(([key, member]) => {
    if (member === undefined) return [];
    // A key with nothing after it would be read as null, not as an empty list.
    if (isList(member) && member.length === 0) return [`${margin}${key}: []`];
    if (typeof member === 'object') return [`${margin}${key}:`, ...toYamlLines(member, indent + 2)];
    return [`${margin}${key}: ${yamlScalar(member)}`];
  });
}

function yamlScalar(value: string | number | boolean | undefined): string {
  if (typeof value === 'number' || typeof value === 'boolean') return String(value);
  const isPlain = value !== undefined && PLAIN_TEXT.test(value) && !RESERVED_WORDS.test(value);
  return isPlain ? value : quotedLiteral(value);
}

function isList(value: YamlValue): value is readonly YamlValue[] {
  return Array.isArray(value);
}
