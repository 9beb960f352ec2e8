/*
 * Writes a TypeScript script for the DocumentClient from the shared JavaScript parts, adding type
 * annotations and the generated types. Its typescriptEnding also closes the snippets of
 * typescriptV3 and includes the final empty line, so neither template adds one.
 */
import type { CodeTemplate, CodeTemplateContext } from './CodeTemplateContext';
import { documentClientSetup, exampleCall, inTryBlock, mainFunction, paramsObject } from './javascriptParts';
import { joinLines, type Lines } from './joinLines';

/**
 * Reaches the help text of typescriptV3 snippets too, through typescriptEnding. installHint there
 * spells the same command out, so the two must be changed together.
 */
const COMMAND = 'npx ts-node ./script.ts';

/** With the DocumentClient of the AWS SDK v2. */
export const typescript: CodeTemplate = context =>
  joinLines(
    documentClientSetup(context, COMMAND, 'import { DynamoDB } from "aws-sdk";'),
    context.types && ['', context.types],
    '',
    paramsObject(context, `DynamoDB.DocumentClient.${context.methodName}Input`),
    '',
    fetchFunction(context),
    typescriptEnding(context),
  );

/** The script or the example that both kinds of TypeScript end with. */
export function typescriptEnding(context: CodeTemplateContext): Lines {
  // With types the fetching function already returns the array; without them it returns the whole
  // output, whose Items may be missing.
  const items = context.types ? 'result' : 'result.Items || []';
  return [
    context.runnable && mainFunction(context, { command: COMMAND, isTypeScript: true, items }),
    context.example && !context.runnable && exampleCall(context, 'result'),
    '',
  ];
}

function fetchFunction({ method, methodName, types, errorHandling }: CodeTemplateContext): Lines {
  const result = types ? 'SorvantaGeneratedType[]' : `DynamoDB.DocumentClient.${methodName}Output`;
  // The cast tells the compiler the type but checks nothing when the script runs.
  const call = [
    `  const response = await documentClient.${method}({ ...params, Limit: limit }).promise();`,
    types ? '  return (response.Items || []) as SorvantaGeneratedType[];' : '  return response;',
  ];
  return [
    `const ${method} = async (limit: number): Promise<${result}> => {`,
    errorHandling ? inTryBlock(call, ['    throw error;']) : call,
    '};',
  ];
}
