/*
 * Holds the pieces that the JavaScript and TypeScript templates share: the setup of the
 * DocumentClient, the request object, the try block and the two possible endings. The pieces refer
 * to each other by names in the generated code, so their order counts: `TableName` has to be
 * declared before `params`, and the endings call the function that the template itself writes
 * under `method`.
 */
import type { CodeTemplateContext } from './CodeTemplateContext';
import { asComments, indentLines, type Lines } from './joinLines';

/** The request as an object; `type` is what TypeScript calls it. */
export function paramsObject(context: CodeTemplateContext, type?: string): Lines {
  const { indexName, keyConditionExpression, filterExpression } = context;
  // An empty map is left out rather than written as {}, which DynamoDB would reject.
  const map = (name: string, entries: readonly (readonly [string, string])[]) =>
    entries.length > 0 && [`  ${name}: {`, ...entries.map(([key, value]) => `    ${key}: ${value},`), '  },'];
  // `TableName` is shorthand for the constant of that name, which the snippet must declare above
  // this object. `Limit` is not among the fields: the fetching function adds it on each call.
  return [
    `const params${type ? `: ${type}` : ''} = {`,
    '  TableName,',
    indexName && `  IndexName: ${indexName},`,
    keyConditionExpression && `  KeyConditionExpression: ${keyConditionExpression},`,
    filterExpression && `  FilterExpression: ${filterExpression},`,
    map('ExpressionAttributeNames', context.expressionAttributeNames),
    map('ExpressionAttributeValues', context.expressionAttributeValues),
    context.isDescending && '  ScanIndexForward: false,',
    '};',
  ];
}

/** What both languages begin with when they use the DocumentClient. */
export function documentClientSetup(context: CodeTemplateContext, command: string, importLine: string): Lines {
  return [
    context.comments && [
      ...asComments('//', context.usage({ command, kind: 'script', skipsConfigFile: true })),
      '// Make sure to have aws-sdk module installed!',
      '// npm install aws-sdk --save',
      '// In the AWS Lambda environment, the AWS SDK for JavaScript v2 is available up to Node.js 16.',
    ],
    context.imports && [importLine, ''],
    `const documentClient = new DynamoDB.DocumentClient(${context.clientOptions});`,
    `const TableName = ${context.tableName};`,
  ];
}

/** What a failed request does: it is told, and then handled as the last lines say. */
export function inTryBlock(body: Lines, ending: Lines): Lines {
  // The body comes with the indent of a function and is moved two spaces further in, so a return
  // line with two spaces gets four. The ending is not moved and must bring its four spaces itself.
  return [
    '  try {',
    ...indentLines('  ', body),
    '  } catch (error) {',
    '    console.error("Failed to fetch data from DynamoDB. Error: ", JSON.stringify(error, null, 2));',
    ending,
    '  }',
  ];
}

interface MainFunction {
  command: string;
  isTypeScript: boolean;
  /** The items of what the fetching function has returned as `result`. */
  items: string;
}

/** Makes a script of the code, with the number of items on its command line. */
export function mainFunction({ method, comments }: CodeTemplateContext, main: MainFunction): Lines {
  // parseLimit runs inside the async main, so a bad value rejects its promise, and the script
  // prints the error and exits with code 1. A `--limit` without a value gives Number(undefined),
  // which is NaN and fails the check, as do 0 and 2.5. Without the flag the limit is 10.
  const { command, isTypeScript, items } = main;
  return [
    '',
    comments && `// Command line: ${command} [--limit <n>]`,
    isTypeScript ? 'const parseLimit = (args: string[]): number => {' : 'const parseLimit = (args) => {',
    '  let limit = 10;',
    '  for (let index = 0; index < args.length; index++) {',
    '    if (args[index] === "--help" || args[index] === "-h") {',
    `      console.log("Usage: ${command} [--limit <n>]");`,
    '      process.exit(0);',
    '    }',
    '    if (args[index] === "--limit" || args[index] === "-l") {',
    '      index += 1;',
    '      limit = Number(args[index]);',
    '      if (!Number.isInteger(limit) || limit <= 0) {',
    '        throw new Error(`--limit must be a positive integer, got: ${args[index]}`);',
    '      }',
    '    }',
    '  }',
    '  return limit;',
    '};',
    '',
    isTypeScript ? 'const main = async (): Promise<void> => {' : 'const main = async () => {',
    `  const result = await ${method}(parseLimit(process.argv.slice(2)));`,
    `  process.stdout.write(JSON.stringify(${items}, null, 2) + "\\n");`,
    '};',
    '',
    'main().catch((error) => {',
    '  console.error(error);',
    '  process.exit(1);',
    '});',
  ];
}

/**
 * Prints `printed`, an expression over `result`, and handles a rejected promise itself, since the
 * call stands at the top level with no caller to catch it.
 */
export function exampleCall({ method, comments }: CodeTemplateContext, printed: string): Lines {
  return [
    '',
    comments && '// Example usage:',
    `${method}(10)`,
    `  .then((result) => console.log(JSON.stringify(${printed}, null, 2)))`,
    '  .catch((error) => console.error(JSON.stringify(error, null, 2)));',
  ];
}
