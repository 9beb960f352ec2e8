/*
 * Writes a built operation as a complete Node program: a heading comment, any problems, the
 * client, the request as a literal and the call. The operation type is used directly as the name
 * of the DocumentClient method. Text from outside goes through commentText in comments and through
 * the literal writers in code, so that it cannot end either early.
 */
import { clientOptionsLiteral } from '../../literals/clientOptionsLiteral';
import { commentText } from '../../literals/commentText';
import { quoteForTarget } from '../../literals/escapeForTarget';
import { runCommand } from '../../literals/runCommand';
import { joinLines } from '../../snippets/templates/joinLines';
import type { BuiltOperation } from '../request/buildOperationParams';
import type { OperationType } from '../request/OperationFormData';
import { javaScriptLiteral } from './literals';
import type { ProgramPlace } from './ProgramPlace';

/**
 * The operation as a program of its own. Running it in Sorvanta sends this text to the backend, which reads the request
 * out of it: every change here needs one there.
 */
export function renderJavaScriptOperation(
  { params, problems }: BuiltOperation,
  operationType: OperationType,
  place: ProgramPlace,
): string {
  // Problems do not stop the rendering. They are listed in a second comment block, and the request
  // is written as far as it goes.
  return joinLines(
    blockComment([
      'Make sure you have "aws-sdk" dependency installed.',
      '',
      'If not, please run:',
      '$ npm install aws-sdk --save',
      '',
      `Run with: ${runCommand('node operation.js', place)}`,
      'When executed from Sorvanta, the DocumentClient below receives the',
      `credentials and endpoint of profile ${commentText(quoteForTarget('js', place.profileName))}.`,
    ]),
    problems.length > 0 && [
      ...blockComment(['The operation is incomplete:', ...problems.map(problem => `- ${commentText(problem)}`)]),
      '',
    ],
    'const { DynamoDB } = require("aws-sdk");',
    `const dynamoDB = new DynamoDB.DocumentClient(${clientOptionsLiteral(place.region, place.endpoint)});`,
    '',
    `const params = ${javaScriptLiteral(params)};`,
    '',
    'dynamoDB',
    `  .${operationType}(params)`,
    '  .promise()',
    '  .then((data) => {',
    '    // Operation Succeeded',
    '',
    '    console.log("Output: ", data.Attributes);',
    '  })',
    '  .catch((error) => {',
    '    // Something went wrong, implement error handling here',
    '',
    '    console.error(error);',
    '  });',
    '',
  );
}

/**
 * Lines are taken as they are, so a caller must pass foreign text through commentText first.
 * Trimming turns an empty line into " *" without a blank at its end.
 */
export function blockComment(lines: readonly string[]): string[] {
  return ['/**', ...lines.map(line => ` * ${line}`.trimEnd()), ' */'];
}
