/*
 * Collects access patterns from many possible places and spellings in a loosely typed file and
 * turns them into the designer's own shape. Candidates are gathered in a fixed order, then each is
 * either refused with a warning or read, and the first one accepted under a name wins. Reading
 * leans on `firstOf` with lists of known spellings, where earlier spellings take precedence, and
 * on `textOf` and `operatorOf` to flatten values. Problems go into the caller's `warnings` array
 * rather than being thrown.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import {
  type AccessPattern,
  type DesignerFilterExpression,
  type DesignerFilterOperator,
  type DesignerIndex,
  newFilterExpression,
} from '../../model';
import { type FileRecord, filledTextAt, firstOf, recordAt, recordsAt } from './looseValues';

/**
 * Each row starts with the designer's operator, followed by other spellings of it. A spelling must
 * not appear in two rows, since the later row would win in the map below.
 */
const synonyms: readonly (readonly [DesignerFilterOperator, ...string[]])[] = [
  ['=', '==', 'eq', 'equal', 'equals'],
  ['!=', 'ne', 'not equal'],
  ['<', 'lt', 'less than'],
  ['<=', 'le', 'less than or equal'],
  ['>', 'gt', 'greater than'],
  ['>=', 'ge', 'greater than or equal'],
  ['Begins With', 'begins_with', 'beginswith'],
  ['Contains'],
  ['Not Contains', 'does not contain'],
  ['Exists', 'existing', 'attribute_exists'],
  ['Not Exists', 'not existing', 'attribute_not_exists'],
];
/**
 * Keys are in lower case, and `operatorOf` trims and lowers its word likewise, so " BEGINS_WITH "
 * finds "Begins With".
 */
const operators: ReadonlyMap<string, DesignerFilterOperator> = new Map(
  synonyms.flatMap(([operator, ...words]) => [operator, ...words].map(word => [word.toLowerCase(), operator] as const)),
);

export interface PatternContext {
  /**
   * The first one is taken as the primary index, which patterns fall back to.
   */
  indexes: readonly DesignerIndex[];
  /** Of the imported table, when the file names it. */
  tableName: string | undefined;
  warnings: string[];
}

/** The access patterns that files of several tools hold, wherever they have them. */
export function readAccessPatterns(file: FileRecord, table: FileRecord, context: PatternContext): AccessPattern[] {
  const patterns = new Map<string, AccessPattern>();
  for (const [position, source] of patternSources(file, table).entries()) {
    const name = firstOf(source, ['Name', 'name', 'PatternName', 'Title', 'title']);
    // Numbers start at 1 and count every candidate, including refused ones.
    const refusal = refusalOf(source, name, position + 1, context, patterns);
    if (refusal) context.warnings.push(refusal);
    else patterns.set(name as string, readPattern(source, name as string, context));
  }
  return [...patterns.values()];
}

/**
 * The file comes before the table and the table before its facets, so this order decides which of
 * two patterns with the same name is kept.
 */
function patternSources(file: FileRecord, table: FileRecord): readonly FileRecord[] {
  return [file, table, ...recordsAt(table, 'TableFacets')].flatMap(holder => {
    const access = recordAt(holder, 'DataAccess');
    return [
      ...['AccessPatterns', 'DataAccessPatterns', 'accessPatterns'].flatMap(name => recordsAt(holder, name)),
      ...['AccessPatterns', 'Patterns', 'DataAccessPatterns'].flatMap(name => recordsAt(access, name)),
      ...recordsAt(access, 'Tables').flatMap(one =>
        ['AccessPatterns', 'Patterns'].flatMap(name => recordsAt(one, name)),
      ),
    ];
  });
}

function refusalOf(
  source: FileRecord,
  name: unknown,
  number: number,
  { tableName }: PatternContext,
  taken: ReadonlyMap<string, AccessPattern>,
): string | undefined {
  if (typeof name !== 'string' || name.trim() === '') return `Access pattern #${number} has no name.`;
  const table = textOf(firstOf(source, ['TableName', 'Table', 'table']));
  if (table && tableName && table !== tableName) return `Access pattern "${name}" targets table "${table}".`;
  // A pattern for another table was refused above and never enters `taken`, so it cannot block one
  // of the same name for this table.
  return taken.has(name) ? `Access pattern "${name}" is defined more than once; kept the first one.` : undefined;
}

function readPattern(source: FileRecord, name: string, context: PatternContext): AccessPattern {
  const given = firstOf(source, [
    'Parameters',
    'parameters',
    'KeyConditions',
    'KeyCondition',
    'Conditions',
    'Key',
    'key',
  ]);
  // Without a record of parameters, the key values are looked up on the pattern itself.
  const parameters = isRecord(given) ? given : source;
  // May hold operator and value together: { Operator: 'begins_with', Value: 'A#' } gives the
  // operator "Begins With" and the value "A#", unless members of their own state them.
  const sortKey = firstOf(parameters, ['SortKey', 'sortKey', 'RangeKey', 'SortKeyCondition']);
  const operation = firstOf(source, ['Type', 'type', 'Operation', 'operation']);
  const description = filledTextAt(source, 'Description') ?? filledTextAt(source, 'description');
  return {
    name,
    ...(description && { description }),
    operation: typeof operation === 'string' && operation.trim() ? operation : 'Query',
    currentIndex: indexNameOf(source, name, context),
    pkValue: textOf(
      firstOf(parameters, [
        'PartitionKeyValue',
        'partitionKeyValue',
        'HashKeyValue',
        'hash',
        'pk',
        'pkValue',
        'PartitionKey',
        'partitionKey',
        'HashKey',
      ]),
    ),
    skOperator: operatorOf(
      firstOf(parameters, ['SortKeyOperator', 'sortKeyOperator', 'operation', 'skOperator']) ??
        (isRecord(sortKey) &&
          firstOf(sortKey, ['Operator', 'operator', 'Condition', 'condition', 'ComparisonOperator'])),
    ),
    skValue: textOf(
      firstOf(parameters, ['SortKeyValue', 'sortKeyValue', 'RangeKeyValue', 'sort', 'sk', 'skValue']) ?? sortKey,
    ),
    filterExpressions: readFilters(source, parameters),
  };
}

function indexNameOf(source: FileRecord, pattern: string, { indexes, tableName, warnings }: PatternContext): string {
  const name = textOf(firstOf(source, ['IndexName', 'Index', 'index', 'GlobalSecondaryIndex']));
  const primary = indexes[0]?.name ?? 'primary';
  // A pattern that names the table in place of an index is taken to mean the table's own key.
  if (name === '' || name === tableName) return primary;
  if (indexes.some(index => index.name === name)) return name;
  warnings.push(`Access pattern "${pattern}" refers to unknown index "${name}"; it was attached to the primary index.`);
  return primary;
}

const FILTER_LISTS = ['Filters', 'filters', 'FilterConditions', 'FilterExpressions'];
const ATTRIBUTE_NAMES = ['AttributeName', 'attributeName', 'Attribute', 'attribute', 'Field', 'field', 'Name', 'name'];

function readFilters(source: FileRecord, parameters: FileRecord): readonly DesignerFilterExpression[] {
  // An empty list counts as found, so it keeps the parameters from being searched.
  const filters = firstOf(source, FILTER_LISTS) ?? firstOf(parameters, FILTER_LISTS);
  return (Array.isArray(filters) ? filters : []).filter(isRecord).flatMap(filter => {
    const attributeName = firstOf(filter, ATTRIBUTE_NAMES);
    // A filter without an attribute name is dropped silently, unlike a pattern without a name.
    if (typeof attributeName !== 'string' || attributeName.trim() === '') return [];
    return newFilterExpression({
      attributeName,
      attributeValue: textOf(firstOf(filter, ['Value', 'value', 'AttributeValue'])),
      operator: operatorOf(firstOf(filter, ['Operator', 'operator', 'Condition', 'operation', 'ComparisonOperator'])),
    });
  });
}

/**
 * An unknown or absent word becomes "=", without a warning.
 */
function operatorOf(word: unknown): DesignerFilterOperator {
  return operators.get(textOf(word).trim().toLowerCase()) ?? '=';
}

/** Empty for nothing. Some tools wrap a value in a record. */
function textOf(value: unknown): string {
  if (value === undefined || value === null) return '';
  // A wrapped value is opened repeatedly: { Value: { S: 'x' } } gives "x", and a record with none
  // of these members gives an empty text.
  return isRecord(value) ? textOf(firstOf(value, ['Value', 'value', 'S', 'N'])) : String(value);
}
