/*
 * Writes a Python script that keeps the session, client, table name and `params` at module level
 * and fetches through one function that reads them. `params` uses `table_name`, so it has to come
 * after it. The function returns the list of items rather than the whole response, and an empty
 * list when the response has no `Items`.
 */
import type { CodeTemplate, CodeTemplateContext } from './CodeTemplateContext';
import { asComments, indentLines, joinLines, type Lines } from './joinLines';

/** With the low-level client of boto3. */
export const python: CodeTemplate = context =>
  joinLines(
    context.comments && [
      ...asComments('#', context.usage({ command: 'python3 ./script.py', kind: 'script' })),
      `# Make sure to have boto3 installed: pip install boto3${context.types && ' dynamodb-json'}`,
    ],
    context.imports && [
      'import logging',
      '',
      'import boto3',
      'from botocore.exceptions import ClientError',
      context.types && 'from dynamodb_json import json_util',
      '',
    ],
    'logger = logging.getLogger(__name__)',
    `session = boto3.Session(region_name=${context.region})`,
    `dynamodb_client = session.client("dynamodb"${context.endpoint ? `, endpoint_url=${context.endpoint}` : ''})`,
    `table_name = ${context.tableName}`,
    context.types && ['', context.types, ''],
    '',
    params(context),
    ['', ''],
    fetchFunction(context),
    context.example && ['', '', 'if __name__ == "__main__":', `    print(${context.method}(10))`],
    '',
  );

function params(context: CodeTemplateContext): Lines {
  const { indexName, keyConditionExpression, filterExpression } = context;
  // Without entries the key is left out, as DynamoDB does not accept an empty map.
  const map = (name: string, entries: readonly (readonly [string, string])[]) =>
    entries.length > 0 && [`    "${name}": {`, ...entries.map(([key, value]) => `        ${key}: ${value},`), '    },'];
  return [
    'params = {',
    '    "TableName": table_name,',
    indexName && `    "IndexName": ${indexName},`,
    keyConditionExpression && `    "KeyConditionExpression": ${keyConditionExpression},`,
    filterExpression && `    "FilterExpression": ${filterExpression},`,
    map('ExpressionAttributeNames', context.expressionAttributeNames),
    map('ExpressionAttributeValues', context.expressionAttributeValues),
    context.isDescending && '    "ScanIndexForward": False,',
    '}',
  ];
}

function fetchFunction({ method, types, errorHandling }: CodeTemplateContext): Lines {
  // `Limit` is given beside `**params`, so it must not become a key of `params` as well: Python
  // raises a TypeError for a keyword passed twice.
  const call = `    response = dynamodb_client.${method}(**params, Limit=limit)`;
  // In the try block the call moves from four spaces to eight, while the return stays outside.
  // That works because the handler ends in `raise`, so `response` is set whenever the return is
  // reached. With types, json_util.loads first takes DynamoDB's type tags off each item, and the
  // helper that builds the object from the result has to be defined in `types`.
  return [
    `def ${method}(limit):`,
    errorHandling ? ['    try:', ...indentLines('    ', call), failureHandler(method)] : call,
    types
      ? '    return [sorvanta_generated_type_from_dict(json_util.loads(item)) for item in response.get("Items", [])]'
      : '    return response.get("Items", [])',
  ];
}

function failureHandler(method: string): Lines {
  // The `%s` marks are left for the logger to fill when the script runs, whereas `method` is
  // filled in while the snippet is written.
  return [
    '    except ClientError as error:',
    '        code = error.response["Error"]["Code"]',
    '        message = error.response["Error"]["Message"]',
    '        if code == "ValidationException":',
    `            logger.warning("There's a validation error. Here's the message: %s: %s", code, message)`,
    '        else:',
    `            logger.error("Couldn't ${method} table %s. Here's why: %s: %s", table_name, code, message)`,
    '        raise',
  ];
}
