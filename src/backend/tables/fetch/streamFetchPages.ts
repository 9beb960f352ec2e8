import type { SendFunction } from '../../../shared/protocol/messaging';
import type { FetchDataRequest, FetchPageStats, PageOfItems, PagingKey } from '../../../shared/protocol/tables';
import { partiqlTarget } from '../../../shared/text/partiql';
import { notifyTableMissing } from '../../connections/credentials/refresh/notifyTableMissing';
import { runWithCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import { logger } from '../../logging/logger';
import type { DynamoTable } from '../DynamoTable';
import { toDataRequestError } from '../dataRequestError';
import { jsonLength } from '../json/jsonLength';
import { createPageReader } from './createPageReader';
import { StreamProgress } from './StreamProgress';
import { toFetchError } from './toFetchError';

export interface FetchStream {
  request: FetchDataRequest;
  table: DynamoTable;
  /** "-1" when streaming is off. */
  streamId: string;
  /** Fires when the stream is paused: nothing is sent from then on. */
  signal: AbortSignal;
}

/** Sends page after page until the items end, a limit is reached or the stream is paused. Never fails. */
export async function streamFetchPages(stream: FetchStream, send: SendFunction): Promise<void> {
  const { request, table, streamId, signal } = stream;
  const path = request.tablePath;
  let pages = 0;
  try {
    for await (const { data, stats } of readPages(stream)) {
      pages = stats.pages;
      const isPaginatedData = request.isPaginatedData === true || pages > 1;
      const willStreamMore = stats.stopReason === undefined;
      send('FETCH_DATA_RESULT', { ...request, isPaginatedData, willStreamMore, streamId, path, data, stats });
    }
  } catch (failure) {
    if (isAboutTable(request, table)) notifyTableMissing(failure, path);
    if (!signal.aborted) {
      // Without its message, which may quote values.
      const { name, code } = toDataRequestError(failure);
      logger.error('FETCH_DATA_ERROR', path, name, code);
      send('FETCH_DATA_ERROR', { ...request, path, error: toFetchError(failure, table, path) });
    }
  }
  logger.info(`Stream ${streamId} ended after ${pages} page(s).`);
}

interface CountedPage {
  data: PageOfItems;
  stats: FetchPageStats;
}

async function* readPages({ request, table, streamId, signal }: FetchStream): AsyncGenerator<CountedPage> {
  const readPage = createPageReader(table, request);
  let start = firstStartOf(request);
  const progress = new StreamProgress(request, start);
  const shouldRetry = () => !signal.aborted;
  for (let page = 1; !signal.aborted; page++) {
    logger.info('FETCH_DATA_REQUEST', request.tablePath, request.operationType, streamId, page);
    const startTime = performance.now();
    const data = await runWithCredentialRefresh(table, () => readPage(start, signal), { shouldRetry });
    if (signal.aborted) return;
    const stats = {
      ...progress.add(data),
      bytes: data.Items ? jsonLength(data.Items) : 0,
      consumedCapacity: data.ConsumedCapacity?.CapacityUnits ?? 0,
      miliseconds: performance.now() - startTime,
    };
    yield { data, stats };
    if (stats.stopReason) return;
    start = data.LastEvaluatedKey;
  }
}

function firstStartOf({ sql, sqlNextToken, params }: FetchDataRequest): PagingKey | undefined {
  if (sql === undefined) return params?.ExclusiveStartKey;
  return sqlNextToken ? { sql: sqlNextToken } : undefined;
}

/** A statement may name any table: that one is missing does not mean that the tab's own is. */
function isAboutTable({ sql }: FetchDataRequest, { tableName }: DynamoTable): boolean {
  return sql === undefined || partiqlTarget(sql)?.tableName === tableName;
}
