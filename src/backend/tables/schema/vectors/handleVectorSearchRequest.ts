/*
 * Answers a request to list a table's vector indexes or to search one of them. Both actions
 * refresh the credentials and read the table's description first, since a search is checked
 * against the index as it is now. A search then validates the index and result count, builds the
 * filter condition, gets a query vector and sends it with `SearchVectors`. One abort signal runs
 * through all these calls, so the deadline covers the request as a whole. Refusals by AWS pass
 * through `permitted`, from which `toVectorSearchFailure` builds an answer that names the
 * permission.
 */
import { SearchVectorsCommand } from '@aws-sdk/client-dynamodb';
import type { Handler } from '../../../../shared/protocol/messaging';
import type {
  VectorIndexDescription,
  VectorSearchRequest,
  VectorSearchResult,
} from '../../../../shared/protocol/tableTools';
import { itemFromAttributeValues } from '../../../../shared/values';
import { runWithCredentialRefresh } from '../../../connections/credentials/refresh/runWithCredentialRefresh';
import type { DynamoTable } from '../../../connections/table/DynamoTable';
import { sendForItems } from '../../../connections/table/sendForItems';
import { controlPlaneClient } from '../../controlPlaneClient';
import { serveTable, type TableFinder } from '../../requests/serveTable';
import { withDeadline } from '../withDeadline';
import { buildSearchFilter } from './buildSearchFilter';
import { embedText } from './embedText';
import { permitted, toVectorSearchFailure } from './permitted';
import { isSearchable, toSearchVector, toVectorAttribute } from './searchVector';

type SearchRequest = Extract<VectorSearchRequest, { action: 'search' }>;

const TIMED_OUT = 'Semantic search timed out. Check your connection and try again.';

/** Lists the vector indexes of a table, and finds the items whose vectors are closest to that of a query. */
export function handleVectorSearchRequest(
  store: TableFinder,
  { timeoutMs = 30_000 } = {},
): Handler<'VECTOR_SEARCH_REQUEST'> {
  return serveTable('VECTOR_SEARCH_REQUEST', store, {
    accepts: {
      action: ['describe', 'search'],
      indexName: 'any',
      topK: 'any',
      filters: 'any',
      mode: 'any',
      vector: 'any',
      text: 'any',
      modelId: 'any',
      normalize: 'any',
      modelConfirmed: 'any',
    },
    echo: () => ({}),
    invalid: 'Choose a table and a valid search action.',
    notLoaded: () => 'Table is no longer available. Reconnect the profile and try again.',
    run: (table, request) =>
      withDeadline(timeoutMs, TIMED_OUT, async signal => {
        // This is awaited before the first call to AWS, so the description, the embedding and the
        // search all start after the refresh.
        await table.refreshCredentials(true);
        // The ARN comes from the same answer as the indexes and serves to name the resource if the
        // search is denied.
        const { tableArn, indexes } = await describeIndexes(table, signal);
        if (request.action === 'describe') return { indexes };
        // `findIndex` runs while the arguments are built, so an unusable index or result count
        // fails before `search` begins and before a model is called.
        return search({ table, tableArn, index: findIndex(indexes, request), request, signal });
      }),
    fail: toVectorSearchFailure,
  });
}

async function describeIndexes(table: DynamoTable, abortSignal: AbortSignal) {
  const { tableName: TableName, region } = table;
  const permission = {
    action: 'dynamodb:DescribeTable',
    resource: `table ${TableName} in ${region}`,
    refusal: "Your AWS profile cannot read this table's index settings.",
  };
  // Only the call itself runs inside `permitted`, so a denial here is reported as a missing
  // `dynamodb:DescribeTable`, while other failures pass through unchanged.
  const { Table } = await permitted(permission, () => table.sdk.describeTable({ TableName }, { abortSignal }));
  // A table without vector indexes gives an empty list. To `describe` that is a normal answer, and
  // to `search` it means that the index is gone.
  return { tableArn: Table?.TableArn, indexes: (Table?.VectorIndexes ?? []) as VectorIndexDescription[] };
}

/**
 * Returns the index only when a search on it can work. It checks the result count too, so that
 * everything cheap to check is settled before the paid calls.
 */
function findIndex(indexes: readonly VectorIndexDescription[], request: SearchRequest): VectorIndexDescription {
  const index = indexes.find(({ IndexName }) => IndexName === request.indexName);
  if (!index) throw new Error('This vector index no longer exists. Refresh the index list.');
  // Both conditions are needed: an index can be reported as `ACTIVE` while `Backfilling` is still
  // true, and it is refused then too.
  if (index.IndexStatus !== 'ACTIVE' || index.Backfilling) {
    throw new Error('Wait until the vector index is active and backfilling has finished.');
  }
  if (!isSearchable(index)) throw new Error('This vector index has an unsupported configuration.');
  // `Number.isInteger` turns away text such as "3", fractions such as 2.5 and `NaN`, so the range
  // is compared only for whole numbers. 1 and 100 are both allowed.
  if (!Number.isInteger(request.topK) || request.topK < 1 || request.topK > 100) {
    throw new Error('Number of results must be between 1 and 100.');
  }
  return index;
}

interface Search {
  table: DynamoTable;
  tableArn: string | undefined;
  index: VectorIndexDescription;
  request: SearchRequest;
  signal: AbortSignal;
}

async function search({ table, tableArn, index, request, signal }: Search): Promise<VectorSearchResult> {
  // Taken before the query vector is made, so the elapsed time includes the embedding as well as
  // the search.
  const startedAt = Date.now();
  const { indexName: IndexName, topK: TopK } = request;
  const { tableName: TableName, region } = table;
  // Built before the query vector, because invalid filters throw here and then no embedding is
  // requested for nothing.
  const condition = buildSearchFilter(index, request.filters);
  const { vector, inputTokens } = await queryVector({ table, index, request, signal });
  const input = {
    TableName,
    IndexName,
    TopK,
    SearchVector: toVectorAttribute(vector),
    ReturnConsumedCapacity: 'TOTAL',
    ...condition,
  } as const;
  // Each call builds a new command, so a repeat after a credential refresh doesn't reuse one that
  // was already sent.
  const send = () => sendForItems(controlPlaneClient(table.profile, region), new SearchVectorsCommand(input), signal);
  // With an ARN, the resource reads like "arn:…:table/products/index/by-meaning". Without one, it
  // falls back to "index by-meaning on table products in eu-west-1".
  const permission = {
    action: 'dynamodb:SearchVectors',
    resource: tableArn ? `${tableArn}/index/${IndexName}` : `index ${IndexName} on table ${TableName} in ${region}`,
    refusal: 'Your AWS profile cannot search this vector index.',
  };
  // Only the sending is wrapped in the credential refresh. The vector is already made, so a
  // repeated search doesn't embed the text again. `permitted` is outermost and sees only the
  // failure that is left after that.
  const { SearchResults = [], ConsumedCapacity } = await permitted(permission, () =>
    runWithCredentialRefresh(table, send),
  );
  // A result without a score gets `NaN` rather than 0, which could be taken for a real score.
  return {
    index,
    results: SearchResults.map(({ Item = {}, Score = Number.NaN }) => ({
      item: itemFromAttributeValues(Item),
      score: Score,
    })),
    searchBytes: ConsumedCapacity?.VectorSearchRequestBytes,
    inputTokens,
    elapsedMs: Date.now() - startedAt,
  };
}

/**
 * Both modes end in `toSearchVector`, so a pasted vector and an embedding obey the same rules on
 * length, range and rounding. `inputTokens` stays undefined for a pasted vector, as no model was
 * called.
 */
async function queryVector({ table, index, request, signal }: Omit<Search, 'tableArn'>) {
  if (request.mode === 'vector') return { vector: toSearchVector(request.vector, index), inputTokens: undefined };
  if (request.mode !== 'text') throw new Error('Choose a text or vector query.');
  const { embedding, inputTokens } = await embedText(table, index, request, signal);
  return { vector: toSearchVector(embedding, index), inputTokens };
}
