/*
 * Builds the parts of a Go snippet that both AWS libraries have in common: the fields of the
 * request, the return lines and the program around them. A Go template calls requestFields and
 * returnedItems while it writes its fetching function, then hands the finished lines to goProgram,
 * which joins everything into one text. Nested lists and false entries may stay in the lines until
 * then, since joinLines flattens the first and drops the second.
 */
import type { CodeTemplateContext } from './CodeTemplateContext';
import { asComments, joinLines, type Lines } from './joinLines';

/** Where the two AWS libraries for Go differ. */
interface GoLibrary {
  nameType: string;
  /** A name in a map, from its literal. */
  name: (literal: string) => string;
  valueType: string;
  /**
   * The Go expression that turns the function's `limit` parameter into the pointer the request
   * takes.
   */
  limit: string;
}

/** The fields of the request. */
export function requestFields(context: CodeTemplateContext, library: GoLibrary): Lines {
  const { indexName, keyConditionExpression, filterExpression } = context;
  // No entries give false instead of an empty map, because DynamoDB rejects a request whose map of
  // names or values is empty.
  const map = (field: string, type: string, entries: readonly (readonly [string, string])[]) =>
    entries.length > 0 && [
      `\t\t${field}: map[string]${type}{`,
      ...entries.map(([key, value]) => `\t\t\t${key}: ${value},`),
      '\t\t},',
    ];
  const names = context.expressionAttributeNames.map(([key, name]) => [key, library.name(name)] as const);
  return [
    `\t\tTableName: aws.String(${context.tableName}),`,
    indexName && `\t\tIndexName: aws.String(${indexName}),`,
    keyConditionExpression && `\t\tKeyConditionExpression: aws.String(${keyConditionExpression}),`,
    filterExpression && `\t\tFilterExpression: aws.String(${filterExpression}),`,
    map('ExpressionAttributeNames', library.nameType, names),
    map('ExpressionAttributeValues', library.valueType, context.expressionAttributeValues),
    context.isDescending && '\t\tScanIndexForward: aws.Bool(false),',
    `\t\tLimit: ${library.limit},`,
  ];
}

/** What the function gives back once the call has worked. */
export function returnedItems({ types }: CodeTemplateContext, unmarshal: Lines): Lines {
  // Without types the whole output goes back. With them, the lines in `unmarshal` must decode into
  // `items` and end with an open `if err != nil {`, as the lines after them are its body and
  // closing brace.
  if (!types) return ['\treturn output, nil'];
  return [
    '\tvar items []SorvantaGeneratedType',
    unmarshal,
    '\t\treturn nil, fmt.Errorf("failed to unmarshal Items, %w", err)',
    '\t}',
    '\treturn items, nil',
  ];
}

interface GoParts {
  imports: Lines;
  fetchFunction: Lines;
  /** What the fetching function takes before the limit. */
  firstArgument?: string;
  skipsConfigFile?: boolean;
}

/** The whole file. */
export function goProgram(context: CodeTemplateContext, parts: GoParts): string {
  const { imports, fetchFunction, firstArgument = '', skipsConfigFile = false } = parts;
  const { types, example, method } = context;
  return joinLines(
    context.comments && asComments('//', context.usage({ command: 'go run .', kind: 'program', skipsConfigFile })),
    'package main',
    '',
    context.imports && ['import (', imports, ')', ''],
    types && [types, ''],
    fetchFunction,
    example && [
      '',
      'func main() {',
      `\tresult, err := ${method}(${firstArgument}10)`,
      '\tif err != nil {',
      '\t\tpanic(err)',
      '\t}',
      `\tfmt.Println(${types ? 'result' : 'result.Items'})`,
      '}',
    ],
    '',
  );
}
