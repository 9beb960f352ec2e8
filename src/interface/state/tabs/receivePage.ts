import type { FetchDataResult } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { platform } from '../../platform';
import { getFetchingOptions } from '../../utils/fetchingOptions';
import { consumedCapacityOf, scannedCountOf } from '../../utils/fetchStats';
import { addAttributeNames, keyAttributeNames } from './attributeNames';
import { isSqlRequest, isUsablePagingKey, statementTokenOf } from './fetching';
import { appendItems, type ItemList } from './ItemList';
import { ItemsByKey } from './itemKeys';
import type { LoadedData, TabFetchStats, TabRecord } from './types';

/** What the backend calls a stream of one page, which nobody can pause. */
const NO_STREAM = '-1';

/** Takes a page of items into the tab. A page that nobody waits for any more changes nothing. */
export function receivePage(tab: TabRecord, page: FetchDataResult): TabRecord {
  if (isLate(tab, page)) return tab;
  const isStream = page.streamId !== NO_STREAM;
  const isSwitchedOff = isStream && page.willStreamMore && !getFetchingOptions().checked;
  if (isSwitchedOff) platform.channelClient.send('PAUSE_STREAM_REQUEST', page.streamId);

  const { stats, ...rows } = page.isPaginatedData ? rowsWithPage(tab, page) : rowsOfPage(tab, page);
  const lastEvaluatedKey = isUsablePagingKey(page.data.LastEvaluatedKey) ? page.data.LastEvaluatedKey : undefined;
  const sqlNextToken = isSqlRequest(tab.lastParamsUsed)
    ? (page.data.NextToken ?? statementTokenOf(lastEvaluatedKey))
    : undefined;
  return {
    ...tab,
    ...rows,
    hasMore: (lastEvaluatedKey ?? sqlNextToken) !== undefined,
    stats: {
      ...stats,
      lastKey: lastEvaluatedKey,
      stopReason: isSwitchedOff ? 'streaming-disabled' : page.stats.stopReason,
      stopLimit: isSwitchedOff ? undefined : page.stats.stopLimit,
    },
    lastEvaluatedKey,
    sqlNextToken,
    streamId: isStream ? page.streamId : undefined,
    isStreaming: page.willStreamMore && !isSwitchedOff,
    isDataLoading: false,
    error: null,
  };
}

function isLate(tab: TabRecord, page: FetchDataResult): boolean {
  if (tab.tablePath !== page.path || tab.requestKey !== page.requestKey) return true;
  if (!tab.streamId) return false;
  const isPaused = !tab.isStreaming && !tab.isDataLoading;
  if (isPaused) console.log(`Stopping receive from ${tab.streamId}`);
  return isPaused || tab.streamId !== page.streamId;
}

type Rows = Pick<TabRecord, 'data' | 'rowsRequest' | 'isOutdated' | 'attributesList'> & { stats: TabFetchStats };

function rowsOfPage(tab: TabRecord, page: FetchDataResult): Rows {
  const { data, operationType, params, sql } = page;
  return {
    data,
    rowsRequest: { operationType, params, sql },
    isOutdated: false,
    attributesList: addAttributeNames(keyAttributeNames(tab.schema), data.Items ?? []),
    stats: addPageStats(undefined, page),
  };
}

function rowsWithPage(tab: TabRecord, page: FetchDataResult): Rows {
  if (!tab.data || !tab.stats) return rowsOfPage(tab, page);
  const items = page.data.Items ?? [];
  return {
    data: { ...tab.data, Items: withPage(tab.data, items, keyAttributeNames(tab.schema)) },
    attributesList: addAttributeNames(tab.attributesList ?? [], items),
    stats: addPageStats(tab.stats, page),
  };
}

/** An item that came with a write stays where it is when the page brings it too. */
function withPage({ Items = [], addedItems = [] }: LoadedData, page: Item[], keyNames: readonly string[]): ItemList {
  if (addedItems.length === 0) return appendItems(Items, page);
  const added = ItemsByKey.of(keyNames, addedItems);
  const repeated = ItemsByKey.of(
    keyNames,
    page.filter(item => added.get(item)),
  );
  const others = page.filter(item => !repeated.get(item));
  const isRepeating = others.length < page.length;
  return appendItems(isRepeating ? Array.from(Items, item => repeated.get(item) ?? item) : Items, others);
}

function addPageStats(sum: TabFetchStats | undefined, page: FetchDataResult): TabFetchStats {
  return {
    miliseconds: (sum?.miliseconds ?? 0) + page.stats.miliseconds,
    items: (sum?.items ?? 0) + (page.data.Count || (page.data.Items?.length ?? 0)),
    bytes: (sum?.bytes ?? 0) + page.stats.bytes,
    scannedCount: (sum?.scannedCount ?? 0) + scannedCountOf(page),
    consumedCapacity: (sum?.consumedCapacity ?? 0) + consumedCapacityOf(page),
    pages: (sum?.pages ?? 0) + 1,
  };
}
