/*
 * Writes a TypeScript script for the client of the AWS SDK v3, which sends command objects instead
 * of having a method for each operation. It shares the request object, the try block and the
 * ending with the DocumentClient templates but has its own client, imports and fetching function.
 * `TableName` is declared before `params`, which reads it.
 */
import type { CodeTemplate, CodeTemplateContext } from './CodeTemplateContext';
import { inTryBlock, paramsObject } from './javascriptParts';
import { asComments, joinLines, type Lines } from './joinLines';
import { typescriptEnding } from './typescript';

/** With the client of the AWS SDK v3. */
export const typescriptV3: CodeTemplate = context =>
  joinLines(
    context.comments && installHint(context),
    context.imports && imports(context),
    `const client = new DynamoDBClient(${context.clientOptions});`,
    `const TableName = ${context.tableName};`,
    context.types && ['', context.types],
    '',
    paramsObject(context, `${context.methodName}CommandInput`),
    '',
    fetchFunction(context),
    typescriptEnding(context),
  );

/**
 * `usage` is taken out of the context and called on its own, so it must not depend on `this`. With
 * types, the install line names both packages, separated by a space.
 */
function installHint({ types, usage }: CodeTemplateContext): string[] {
  const packages = ['@aws-sdk/client-dynamodb', ...(types ? ['@aws-sdk/util-dynamodb'] : [])];
  return [
    ...asComments('//', usage({ command: 'npx ts-node ./script.ts', kind: 'script' })),
    `// Make sure to have ${packages.join(' and ')} installed!`,
    `// npm install ${packages.join(' ')} --save`,
  ];
}

function imports({ methodName, types }: CodeTemplateContext): Lines {
  return [
    'import {',
    '  DynamoDBClient,',
    `  ${methodName}Command,`,
    `  ${methodName}CommandInput,`,
    `  ${methodName}CommandOutput,`,
    '} from "@aws-sdk/client-dynamodb";',
    types && 'import { unmarshall } from "@aws-sdk/util-dynamodb";',
    '',
  ];
}

function fetchFunction(context: CodeTemplateContext): Lines {
  const { method, methodName, types, errorHandling, comments } = context;
  const result = types ? 'SorvantaGeneratedType[]' : `${methodName}CommandOutput`;
  // This client returns items as tagged attribute values, such as { N: "5" }. With types each item
  // goes through unmarshall, which makes that a plain 5; without types the response goes back with
  // its tags.
  const call = [
    `  const command = new ${methodName}Command({ ...params, Limit: limit });`,
    '  const response = await client.send(command);',
    types && errorHandling && comments && '  // Unmarshalling DynamoDB items into JS objects and casting to TS types',
    types
      ? // Without the option, one number of more than 15 digits fails the whole call.
        '  return (response.Items || []).map((item) => unmarshall(item, { wrapNumbers: Number })) as SorvantaGeneratedType[];'
      : '  return response;',
  ];
  // Once inTryBlock has logged the failure, the error is thrown again, so the promise rejects and
  // the ending of the script can report it.
  return [
    `const ${method} = async (limit: number): Promise<${result}> => {`,
    errorHandling ? inTryBlock(call, ['    throw error;']) : call,
    '};',
  ];
}
