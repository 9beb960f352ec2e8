import type { FetchDataRequest, FetchParams, PagingKey } from '../../../shared/protocol/tables';
import { platform } from '../../platform';
import { getStreamRequestOptions } from '../../utils/fetchingOptions';
import { randomId } from '../../utils/randomId';
import type { TabRecord } from './types';

/** Starts a new fetch for the tab; its first page replaces what is shown. */
export function startFetch(tab: TabRecord, params: FetchParams): TabRecord {
  const requestKey = randomId();
  const { isConsistent } = params;
  const request = { ...withoutPaging(params), ...getStreamRequestOptions(), key: tab.key };
  const streamId = request.disableStream ? undefined : requestKey;
  const stoppedTab = stopStream(tab);
  platform.channelClient.send('FETCH_DATA_REQUEST', { ...request, isConsistent, requestKey, streamId });
  return {
    ...stoppedTab,
    requestKey,
    streamId,
    isDataLoading: true,
    isReadOn: false,
    lastParamsUsed: request,
    lastEvaluatedKey: undefined,
    sqlNextToken: undefined,
    stats: tab.stats && { ...tab.stats, lastKey: undefined, stopReason: undefined, stopLimit: undefined },
  };
}

/** Goes on behind the last page; nothing changes when there is no more or something is still coming. */
export function resumeFetch(tab: TabRecord): TabRecord {
  const continuation = continuationOf(tab);
  if (!tab.lastParamsUsed || !continuation || tab.isStreaming || tab.isDataLoading) return tab;
  const requestKey = randomId();
  const options = getStreamRequestOptions();
  const streamId = options.disableStream ? undefined : requestKey;
  platform.channelClient.send('FETCH_DATA_REQUEST', {
    ...withoutPaging(tab.lastParamsUsed),
    ...continuation,
    ...options,
    key: tab.key,
    requestKey,
    streamId,
    isPaginatedData: true,
  });
  return {
    ...tab,
    requestKey,
    streamId,
    isStreaming: true,
    isReadOn: true,
    error: null,
    stats: tab.stats && { ...tab.stats, stopReason: undefined, stopLimit: undefined },
  };
}

/** Ends the stream of the tab, if it has one: pages that are on their way no longer count. */
export function stopStream(tab: TabRecord): TabRecord {
  if (!tab.streamId) return { ...tab, isStreaming: false };
  platform.channelClient.send('PAUSE_STREAM_REQUEST', tab.streamId);
  return { ...tab, isStreaming: false, isDataLoading: false, streamId: undefined, requestKey: undefined };
}

/** Where the next page starts, as a part of its request. */
function continuationOf(tab: TabRecord): Pick<FetchDataRequest, 'params' | 'sqlNextToken'> | undefined {
  const { lastParamsUsed, lastEvaluatedKey } = tab;
  if (isSqlRequest(lastParamsUsed)) {
    const sqlNextToken = tab.sqlNextToken ?? statementTokenOf(lastEvaluatedKey);
    return sqlNextToken ? { sqlNextToken } : undefined;
  }
  if (!lastParamsUsed?.params || !isUsablePagingKey(lastEvaluatedKey)) return undefined;
  return { params: { ...lastParamsUsed.params, ExclusiveStartKey: lastEvaluatedKey } };
}

/** What can be asked for again. */
function withoutPaging(request: FetchParams & Partial<FetchDataRequest>): FetchParams {
  const { isPaginatedData, isConsistent, sqlNextToken, requestKey, streamId, params, ...rest } = request;
  if (!params) return rest;
  const { ExclusiveStartKey, ...paramsFromTheStart } = params;
  return { ...rest, params: paramsFromTheStart };
}

export function isSqlRequest(request: Pick<FetchParams, 'sql'> | undefined): boolean {
  return typeof request?.sql === 'string';
}

export function isUsablePagingKey(key: PagingKey | undefined): key is PagingKey {
  return key !== undefined && Object.keys(key).length > 0;
}

/** The token that a statement's paging key carries. */
export function statementTokenOf(key: PagingKey | undefined): string | undefined {
  return typeof key?.sql === 'string' ? key.sql : undefined;
}
