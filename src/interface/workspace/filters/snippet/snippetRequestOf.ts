import { parseTablePath } from '../../../../shared/text/tablePath';
import type { SnippetRequest } from '../../../codegen';
import type { TabRecord } from '../../../state/tabs';
import { requestForCode } from '../../query/run/requestForCode';
import type { QueryState } from '../../types';

/** What the simple filters read, for a program that does the same. Fails with a sentence for the user. */
export function snippetRequestOf(tab: TabRecord, state: QueryState, endpoint: string | undefined): SnippetRequest {
  const { operationType, params } = requestForCode(tab, state);
  const { profileName, region, tableName } = parseTablePath(tab.tablePath);
  return {
    method: operationType === 'QUERY' ? 'query' : 'scan',
    profile: profileName,
    region,
    endpoint,
    tableName,
    indexName: params?.IndexName,
    keyConditionExpression: params?.KeyConditionExpression,
    filterExpression: params?.FilterExpression,
    expressionAttributeNames: params?.ExpressionAttributeNames,
    expressionAttributeValues: params?.ExpressionAttributeValues,
    // A Scan has no order.
    ...(operationType === 'QUERY' && !state.scanIndexForward && { isDescending: true }),
  };
}
