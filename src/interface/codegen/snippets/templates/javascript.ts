/*
 * Writes a script for the DocumentClient out of the shared JavaScript parts, with its own fetching
 * function in between. A runnable snippet ends with a command-line main function; otherwise an
 * example call follows if one is wanted.
 */
import type { CodeTemplate, CodeTemplateContext } from './CodeTemplateContext';
import { documentClientSetup, exampleCall, inTryBlock, mainFunction, paramsObject } from './javascriptParts';
import { joinLines, type Lines } from './joinLines';

const COMMAND = 'node ./script.js';

/** With the DocumentClient of the AWS SDK v2. */
export const javascript: CodeTemplate = context =>
  joinLines(
    documentClientSetup(context, COMMAND, 'const { DynamoDB } = require("aws-sdk");'),
    '',
    paramsObject(context),
    '',
    fetchFunction(context),
    context.runnable && mainFunction(context, { command: COMMAND, isTypeScript: false, items: 'result.Items || []' }),
    context.example && !context.runnable && exampleCall(context, 'result.Items'),
    '',
  );

function fetchFunction({ method, errorHandling, runnable, comments }: CodeTemplateContext): Lines {
  const call = [
    `  const response = await documentClient.${method}({ ...params, Limit: limit }).promise();`,
    '  return response;',
  ];
  // Has the shape of a response, so a caller that reads `result.Items` gets an empty list after a
  // failure. It is used only when the snippet is not runnable; a runnable one throws again, and
  // its main function then exits with code 1.
  const emptyResult = [
    comments && '    // You can handle the error here or throw it instead of returning an empty result.',
    '    return { Items: [] };',
  ];
  return [
    `const ${method} = async (limit) => {`,
    // A script that could not read must not end as if there were nothing to read.
    errorHandling ? inTryBlock(call, runnable ? ['    throw error;'] : emptyResult) : call,
    '};',
  ];
}
