import { localEndpointFromProfileName } from '../../../../shared/text/localEndpoint';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { SnippetRequest } from '../../../codegen';
import type { TabRecord } from '../../../state/tabs';
import { fillInRememberedParameters } from '../../query/parameters/rememberedParameters';
import { buildFetchParams } from '../../query/request/fetchParams';
import { checkFilterGroups } from '../../query/request/filterExpression';
import type { QueryState } from '../../types';

/** What the simple filters read, for a program that does the same. Fails with a sentence for the user. */
export function snippetRequestOf(tab: TabRecord, state: QueryState): SnippetRequest {
  const { filterExpressions, usedIndex, scanIndexForward } = fillInRememberedParameters(state, tab, 'SIMPLE');
  const groups = checkFilterGroups(filterExpressions);
  // Without its groups the filter would find something else.
  if (!groups.balanced) throw new Error(groups.message);
  const { operationType, params } = buildFetchParams(tab, filterExpressions, scanIndexForward, usedIndex);
  const { profileName, region, tableName } = parseTablePath(tab.tablePath);
  return {
    method: operationType === 'QUERY' ? 'query' : 'scan',
    profile: profileName,
    region,
    endpoint: localEndpointFromProfileName(profileName),
    tableName,
    indexName: params?.IndexName,
    keyConditionExpression: params?.KeyConditionExpression,
    filterExpression: params?.FilterExpression,
    expressionAttributeNames: params?.ExpressionAttributeNames,
    expressionAttributeValues: params?.ExpressionAttributeValues,
    // A Scan has no order.
    ...(operationType === 'QUERY' && !scanIndexForward && { isDescending: true }),
  };
}
