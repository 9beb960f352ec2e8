/*
 * Reads a table page by page and sends each page before the next read starts. An async generator
 * reads and counts the pages, and the sending loop pulls them one at a time, so waiting for room
 * also holds back the reads. The last key of a page is where the next one starts. A pause ends the
 * stream quietly, while a failure without a pause reaches the caller.
 */
import type { SendFunction } from '../../../shared/protocol/messaging';
import type { FetchDataRequest, FetchPageStats, PageOfItems, PagingKey } from '../../../shared/protocol/tables';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import { jsonLength } from '../json/jsonLength';
import { createPageReader } from './createPageReader';
import { StreamProgress } from './StreamProgress';

export interface FetchStream {
  /** With the id of the stream, which is "-1" when streaming is off. */
  request: FetchDataRequest & { streamId: string; path: string };
  table: DynamoTable;
  /** Fires when the stream is paused: nothing is sent from then on. */
  signal: AbortSignal;
}

/** Sends page after page until the items end, a limit is reached or the stream is paused. */
export async function streamFetchPages(stream: FetchStream, send: SendFunction): Promise<void> {
  const { request, signal } = stream;
  let pages = 0;
  try {
    for await (const { data, stats } of readPages(stream)) {
      pages = stats.pages;
      // Later pages count as paginated even if the request did not say so: without the flag, page
      // 1 goes out with false and page 2 with true.
      const isPaginatedData = request.isPaginatedData === true || pages > 1;
      const willStreamMore = stats.stopReason === undefined;
      send('FETCH_DATA_RESULT', { ...request, isPaginatedData, willStreamMore, data, stats });
      await send.hasRoom?.();
    }
  } catch (failure) {
    // A pause may make the read under way reject, which is no error to show.
    if (!signal.aborted) throw failure;
  } finally {
    logger.info(`Stream ${request.streamId} ended after ${pages} page(s).`);
  }
}

interface CountedPage {
  data: PageOfItems;
  stats: FetchPageStats;
}

async function* readPages({ request, table, signal }: FetchStream): AsyncGenerator<CountedPage> {
  const readPage = createPageReader(table, request);
  let start = firstStartOf(request);
  const progress = new StreamProgress(request, start);
  for (let page = 1; !signal.aborted; page++) {
    logger.info('FETCH_DATA_REQUEST', request.tablePath, request.operationType, request.streamId, page);
    const startTime = performance.now();
    const data = await readPage(start, signal);
    // A page that arrives after the pause is dropped before it is counted or sent.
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
  // Without a statement the start is a key in the params; a statement goes on from its token
  // instead.
  if (sql === undefined) return params?.ExclusiveStartKey;
  return sqlNextToken ? { sql: sqlNextToken } : undefined;
}
