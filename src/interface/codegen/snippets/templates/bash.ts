import type { CodeTemplate } from './CodeTemplateContext';

/** One command of the AWS CLI. */
export const bash: CodeTemplate = context => {
  const { method, region, profile, endpoint } = context;
  const credentials = endpoint ? 'AWS_ACCESS_KEY_ID="pemby" AWS_SECRET_ACCESS_KEY="pemby"' : `AWS_PROFILE=${profile}`;
  const parameters = [
    ['--table-name', context.tableName],
    ['--endpoint-url', endpoint],
    ['--index-name', context.indexName],
    ['--key-condition-expression', context.keyConditionExpression],
    ['--filter-expression', context.filterExpression],
    ['--expression-attribute-names', context.expressionAttributeNamesJson],
    ['--expression-attribute-values', context.expressionAttributeValuesJson],
    // Version 1 of the AWS CLI would encode the base64 text again: now it refuses the command.
    ['--cli-binary-format', context.hasBinaryValue ? 'base64' : undefined],
    ['--limit', '10'],
  ].filter(([, value]) => value !== undefined);
  return [
    `${credentials} AWS_DEFAULT_REGION=${region} aws dynamodb ${method}`,
    ...parameters.map(([name, value]) => `  ${name} ${value}`),
  ].join(' \\\n');
};
