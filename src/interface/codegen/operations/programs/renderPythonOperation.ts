/*
 * Writes a built operation as a complete Python script for boto3, with the problems as comments
 * above the imports. The table name is split from the request, because the Table object already
 * carries it, and the remaining parameters are passed as keyword arguments.
 */
import { commentText } from '../../literals/commentText';
import { quoteForTarget } from '../../literals/escapeForTarget';
import { runCommand } from '../../literals/runCommand';
import { joinLines } from '../../snippets/templates/joinLines';
import type { BuiltOperation } from '../request/buildOperationParams';
import type { OperationType } from '../request/OperationFormData';
import { pythonLiteral } from './literals';
import type { ProgramPlace } from './ProgramPlace';

/**
 * The resource API names its methods differently from the DocumentClient. The Record type makes a
 * new operation type fail to compile until it has an entry.
 */
const PYTHON_METHODS: Record<OperationType, string> = { update: 'update_item', delete: 'delete_item', put: 'put_item' };

/** The operation as a program of its own. */
export function renderPythonOperation(
  { params: { TableName, ...params }, problems }: BuiltOperation,
  operationType: OperationType,
  place: ProgramPlace,
): string {
  // Rendered before the rest, since the imports depend on what this text contains.
  const literal = pythonLiteral(params);
  // Searches the finished text, so an attribute text that contains "Decimal(" brings in the import
  // as well, which then merely goes unused.
  const imports = [
    ...(literal.includes('base64.b64decode(') ? ['import base64'] : []),
    ...(literal.includes('Decimal(') ? ['from decimal import Decimal'] : []),
  ];
  // Left out for a database without an address of its own, so that boto3 finds the endpoint from
  // the region.
  const endpoint = place.endpoint ? `, endpoint_url=${quoteForTarget('python', place.endpoint)}` : '';
  return joinLines(
    '"""',
    'Make sure you have boto3 installed: pip install boto3',
    '',
    // A backslash means something in a docstring.
    `Run with: ${runCommand('python3 operation.py', place).replaceAll('\\', '\\\\')}`,
    '"""',
    problems.length > 0 && [
      '',
      '# The operation is incomplete:',
      ...problems.map(problem => `# - ${commentText(problem)}`),
    ],
    imports.length > 0 && [...imports, ''],
    'import boto3',
    'from botocore.exceptions import ClientError',
    '',
    `session = boto3.Session(region_name=${quoteForTarget('python', place.region)})`,
    `dynamodb = session.resource("dynamodb"${endpoint})`,
    `table = dynamodb.Table(${quoteForTarget('python', typeof TableName === 'string' ? TableName : '')})`,
    '',
    `params = ${literal}`,
    '',
    'try:',
    `    response = table.${PYTHON_METHODS[operationType]}(**params)`,
    'except ClientError as error:',
    '    if error.response["Error"]["Code"] == "ConditionalCheckFailedException":',
    '        # With ReturnValuesOnConditionCheckFailure="ALL_OLD" the server-side item is included',
    '        print("Condition check failed:", error.response.get("Item"))',
    '    raise',
    'else:',
    '    print("Output:", response.get("Attributes"))',
    '',
  );
}
