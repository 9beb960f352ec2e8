/*
 * Checks the user's filters against the search schema of a vector index and turns them into an
 * equality condition. Filters are first collected by attribute, then converted to typed values,
 * then checked for the partition values the index needs. The expression, names and values share
 * one numbering, which follows the order of the filters.
 */
import type { AttributeValue, SearchVectorsInput } from '@aws-sdk/client-dynamodb';
import type { VectorIndexDescription, VectorSearchFilter } from '../../../../shared/protocol/tableTools';
import { readMember } from '../../../../shared/text/causes';
import { base64ToBytes, bytesToBase64, NUMBER_PATTERN } from '../../../../shared/values';

type SearchCondition = Pick<
  SearchVectorsInput,
  'SearchConditionExpression' | 'ExpressionAttributeNames' | 'ExpressionAttributeValues'
>;

/** Turns filters into the condition of a search. Fails with a sentence for the user when the index cannot apply them. */
export function buildSearchFilter(
  { SearchSchema = [] }: Pick<VectorIndexDescription, 'SearchSchema'>,
  filters: unknown = [],
): SearchCondition {
  if (!Array.isArray(filters)) throw new Error('Search filters must be a list.');
  // Attributes must be distinct and in the schema, so a longer list cannot be valid. An index
  // without a search schema takes no filter at all.
  if (filters.length > SearchSchema.length) {
    throw new Error("Only attributes in this index's search schema can be filtered.");
  }
  const filterOf = new Map<string, VectorSearchFilter>();
  for (const filter of filters) {
    const attribute = readMember(filter, 'attribute');
    const isKnown = SearchSchema.some(({ AttributeName }) => AttributeName === attribute);
    const isText = typeof attribute === 'string' && typeof readMember(filter, 'value') === 'string';
    if (!isText || !isKnown || filterOf.has(attribute)) {
      throw new Error("Choose distinct attributes from this index's search schema.");
    }
    // So far just `attribute` and `value` are known to be texts; `toAttributeValue` refuses an
    // unknown `type`.
    filterOf.set(attribute, filter);
  }
  const chosen = [...filterOf.values()];
  const values = chosen.map(toAttributeValue);
  // This comes before the return for an empty list, since an index with a `HASH` element needs a
  // filter even then.
  checkPartition(SearchSchema, filterOf);
  if (chosen.length === 0) return {};
  // Filters on `city` and `year` give `#f0 = :f0 AND #f1 = :f1`. Placeholders keep names that
  // DynamoDB reserves, or that hold special characters, out of the expression.
  return {
    SearchConditionExpression: chosen.map((_filter, index) => `#f${index} = :f${index}`).join(' AND '),
    ExpressionAttributeNames: Object.fromEntries(chosen.map(({ attribute }, index) => [`#f${index}`, attribute])),
    ExpressionAttributeValues: Object.fromEntries(values.map((value, index) => [`:f${index}`, value])),
  };
}

function toAttributeValue({ attribute, type, value }: VectorSearchFilter): AttributeValue {
  switch (type) {
    case 'S':
      return { S: value };
    case 'N':
      // The number stays a text, so no digits are lost; ` 42 ` is sent as `42`.
      if (!NUMBER_PATTERN.test(value.trim())) throw new Error(`Enter a valid number for ${attribute}.`);
      return { N: value.trim() };
    case 'B': {
      const bytes = readBase64(value);
      if (!bytes) throw new Error(`Enter base64 for ${attribute}.`);
      return { B: bytes };
    }
    case 'BOOL':
      if (value !== 'true' && value !== 'false') throw new Error(`Choose true or false for ${attribute}.`);
      return { BOOL: value === 'true' };
    default:
      throw new Error('Unsupported filter type.');
  }
}

/** Nothing unless the text is how these bytes are written. */
function readBase64(text: string): Uint8Array | undefined {
  try {
    const bytes = base64ToBytes(text);
    // Encoding the bytes again must give the same text, which refuses spellings that the decoder
    // would tolerate. Empty text is refused too.
    return bytes.length > 0 && bytesToBase64(bytes) === text ? bytes : undefined;
  } catch {
    return undefined;
  }
}

function checkPartition(
  schema: NonNullable<VectorIndexDescription['SearchSchema']>,
  filters: ReadonlyMap<string, VectorSearchFilter>,
): void {
  for (const { AttributeName: name = '', SearchSchemaElementType } of schema) {
    // Other elements of the schema may go without a filter.
    if (SearchSchemaElementType !== 'HASH') continue;
    const filter = filters.get(name);
    if (!filter) throw new Error(`A partition value for ${name} is required.`);
    // An empty text of type `S` passes `toAttributeValue`, so it is caught here.
    if (filter.type === 'BOOL' || !filter.value) {
      throw new Error(`The partition value for ${name} must be a non-empty String, Number or Binary value.`);
    }
  }
}
