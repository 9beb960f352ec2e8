import type { CodeTemplate } from './CodeTemplateContext';

/** One command of the AWS CLI. */
export const bash: CodeTemplate = context => {
  const { method, region, profile, endpoint } = context;
  const credentials = profile ? `AWS_PROFILE=${profile}` : 'AWS_ACCESS_KEY_ID="pemby" AWS_SECRET_ACCESS_KEY="pemby"';
  return [
    `${credentials} AWS_DEFAULT_REGION=${region} aws dynamodb ${method}`,
    parameter('--table-name', context.tableName),
    parameter('--endpoint-url', endpoint),
    parameter('--index-name', context.indexName),
    parameter('--key-condition-expression', context.keyConditionExpression),
    parameter('--filter-expression', context.filterExpression),
    parameter('--expression-attribute-names', context.expressionAttributeNamesJson),
    parameter('--expression-attribute-values', context.expressionAttributeValuesJson),
    // Version 1 of the AWS CLI would encode the base64 text again: now it refuses the command.
    context.hasBinaryValue && '  --cli-binary-format base64',
    context.isDescending && '  --no-scan-index-forward',
    '  --limit 10',
  ]
    .filter(Boolean)
    .join(' \\\n');
};

function parameter(name: string, value: string | undefined): string | undefined {
  // Behind a blank, a name that begins with "-" would be the next parameter.
  return value && `  ${name}${value.startsWith('"-') ? '=' : ' '}${value}`;
}
