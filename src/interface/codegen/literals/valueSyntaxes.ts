/*
 * Holds, for each typed target, the templates that turn finished pieces of source into larger
 * ones. The caller writes the innermost content first, wraps it with `value`, and joins such
 * results into lists and maps. Texts arrive already quoted, whereas map names arrive raw and are
 * quoted here, so quoting at the wrong place would escape twice or not at all.
 */
import { objectLiteral } from './documentClientLiteral';
import { quoteForTarget, type TargetId } from './escapeForTarget';

type ValueType = 'S' | 'N' | 'B' | 'BOOL' | 'NULL' | 'SS' | 'NS' | 'BS' | 'L' | 'M';
export type TypedTarget = Exclude<TargetId, 'js' | 'bash'>;

/** How a language writes DynamoDB's typed values. Several parts come as one text with commas. */
export interface ValueSyntax {
  /**
   * `content` is finished source and is inserted without escaping.
   */
  value(type: ValueType, content: string): string;
  boolean(isTrue: boolean): string;
  text(quoted: string): string;
  /**
   * Gets the same data twice; each language uses the form it can write.
   */
  bytes(data: Uint8Array<ArrayBuffer>, base64: string): string;
  texts(quoted: readonly string[]): string;
  binaries(members: string): string;
  list(members: string): string;
  map(members: readonly (readonly [name: string, literal: string])[]): string;
}

const asIs = (text: string) => text;
const inBrackets = (members: string) => `[${members}]`;
const entries = (target: TypedTarget, members: Parameters<ValueSyntax['map']>[0]) =>
  members.map(([name, literal]) => [quoteForTarget(target, name), literal] as const);

/** The bytes as a literal that all three languages read alike. */
function escapedBytes(data: Uint8Array): string {
  // Padding keeps two hex digits per byte: 10 becomes \x0a, since a lone \xa could be refused or
  // swallow the next character.
  return `"${Array.from(data, byte => `\\x${byte.toString(16).padStart(2, '0')}`).join('')}"`;
}

/**
 * Rust's variants are in Pascal case; types not listed, such as S or M, keep their name.
 */
const RUST_TYPES: Partial<Record<ValueType, string>> = { BOOL: 'Bool', NULL: 'Null', SS: 'Ss', NS: 'Ns', BS: 'Bs' };

export const valueSyntaxes: Record<TypedTarget, ValueSyntax> = {
  'ts-v3': {
    value: (type, content) => `{ ${type}: ${content} }`,
    boolean: String,
    text: asIs,
    bytes: (_data, base64) => `Buffer.from(${quoteForTarget('ts-v3', base64)}, "base64")`,
    texts: quoted => inBrackets(quoted.join(', ')),
    binaries: inBrackets,
    list: inBrackets,
    map: objectLiteral,
  },
  python: {
    value: (type, content) => `{"${type}": ${content}}`,
    boolean: isTrue => (isTrue ? 'True' : 'False'),
    text: asIs,
    bytes: data => `b${escapedBytes(data)}`,
    texts: quoted => inBrackets(quoted.join(', ')),
    binaries: inBrackets,
    list: inBrackets,
    map: members => `{${pairs(entries('python', members))}}`,
  },
  'go-v2': {
    // In this library each type is a struct of its own, whose pointer stands for the value:
    // &types.AttributeValueMemberS{Value: "a"}.
    value: (type, content) => `&types.AttributeValueMember${type}{Value: ${content}}`,
    boolean: String,
    text: asIs,
    bytes: data => `[]byte(${escapedBytes(data)})`,
    texts: quoted => `[]string{${quoted.join(', ')}}`,
    binaries: members => `[][]byte{${members}}`,
    list: members => `[]types.AttributeValue{${members}}`,
    map: members => `map[string]types.AttributeValue{${pairs(entries('go-v2', members))}}`,
  },
  'go-v1': {
    // Leaves out the type name, which Go allows only for elements of a typed slice or map, so the
    // result does not stand alone as an expression.
    value: (type, content) => `{${type}: ${content}}`,
    // Scalar fields of this library's struct are pointers, which the aws helpers create; a literal
    // cannot be assigned to them directly.
    boolean: isTrue => `aws.Bool(${isTrue})`,
    text: quoted => `aws.String(${quoted})`,
    bytes: data => `[]byte(${escapedBytes(data)})`,
    // Turns the plain strings into the slice of string pointers that the field takes.
    texts: quoted => `aws.StringSlice([]string{${quoted.join(', ')}})`,
    binaries: members => `[][]byte{${members}}`,
    list: members => `[]*dynamodb.AttributeValue{${members}}`,
    map: members => `map[string]*dynamodb.AttributeValue{${pairs(entries('go-v1', members))}}`,
  },
  rust: {
    // Looks up the variant first: NULL becomes AttributeValue::Null(true), while S stays
    // AttributeValue::S.
    value: (type, content) => `AttributeValue::${RUST_TYPES[type] ?? type}(${content})`,
    boolean: String,
    // A Rust literal is a borrowed &str, but the variant owns a String.
    text: quoted => `${quoted}.to_string()`,
    bytes: data => `Blob::new(b${escapedBytes(data)}.to_vec())`,
    texts: quoted => `vec![${quoted.map(text => `${text}.to_string()`).join(', ')}]`,
    binaries: members => `vec![${members}]`,
    list: members => `vec![${members}]`,
    map: members => {
      // HashMap::from takes an array of pairs, so each member becomes a tuple with an owned name.
      const written = entries('rust', members).map(([name, literal]) => `(${name}.to_string(), ${literal})`);
      return `HashMap::from([${written.join(', ')}])`;
    },
  },
  csharp: {
    value: (type, content) => `new AttributeValue { ${type} = ${content} }`,
    boolean: String,
    text: asIs,
    // The SDK holds binary values as streams, hence the wrapper around the decoded bytes.
    bytes: (_data, base64) => `new MemoryStream(Convert.FromBase64String(${quoteForTarget('csharp', base64)}))`,
    texts: quoted => `new List<string> { ${quoted.join(', ')} }`,
    binaries: members => `new List<MemoryStream> { ${members} }`,
    list: members => `new List<AttributeValue> { ${members} }`,
    map: members => {
      // Each member is one entry of a collection initializer, such as { "a", new AttributeValue {
      // S = "b" } }.
      const written = entries('csharp', members).map(([name, literal]) => `{ ${name}, ${literal} }`);
      return `new Dictionary<string, AttributeValue> { ${written.join(', ')} }`;
    },
  },
};

/**
 * No members give an empty text, which leaves valid empty braces in the Python and Go maps.
 */
function pairs(members: readonly (readonly [string, string])[]): string {
  return members.map(([name, literal]) => `${name}: ${literal}`).join(', ');
}
