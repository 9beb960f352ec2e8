import type { Item, NumberTag } from '../../values/types';
import type { IndexProjection } from '../tables';

export type VectorSearchRequest = { tablePath: string } & (
  | { action: 'describe' }
  | ({
      action: 'search';
      indexName: string;
      /** Number of results, 1 to 100. */
      topK: number;
      filters?: VectorSearchFilter[] | undefined;
    } & VectorQuery)
);

export type VectorQuery =
  | { mode: 'vector'; vector: (number | NumberTag)[] }
  | {
      mode: 'text';
      text: string;
      modelId: EmbeddingModelId;
      /** Only the second version of the model offers the choice. */
      normalize?: boolean | undefined;
      /** The user said that the indexed vectors were made the same way. */
      modelConfirmed: boolean;
    };

/** The models that turn texts into vectors, with the lengths of vector that each can make. */
export const EMBEDDING_DIMENSIONS = {
  'amazon.titan-embed-text-v2:0': [256, 512, 1024],
  'amazon.titan-embed-text-v1': [1536],
} as const;
export type EmbeddingModelId = keyof typeof EMBEDDING_DIMENSIONS;

/** Matches one attribute exactly. */
export interface VectorSearchFilter {
  attribute: string;
  type: 'S' | 'N' | 'B' | 'BOOL';
  /** Bytes as base64. */
  value: string;
}

export type VectorSearchReply =
  | { /** The answer to "describe". */ indexes: VectorIndexDescription[]; error?: undefined }
  | VectorSearchResult
  | VectorSearchFailure;

export interface VectorSearchResult {
  index: VectorIndexDescription;
  /** Closest first. */
  results: { item: Item; score: number }[];
  searchBytes?: number | undefined;
  /** What the embedding of a text cost. */
  inputTokens?: number | undefined;
  elapsedMs: number;
  error?: undefined;
}

export interface VectorSearchFailure {
  error: string;
  /** What the profile may not do, and what AWS said about it. */
  permission?: { action: string; resource: string } | undefined;
  awsError?: string | undefined;
}

/** As DynamoDB describes it. */
export interface VectorIndexDescription {
  IndexName?: string | undefined;
  IndexStatus?: string | undefined;
  Backfilling?: boolean | undefined;
  Dimensions?: number | undefined;
  VectorAttribute?: { AttributeName: string | undefined } | undefined;
  DistanceFunction?: 'COSINE' | 'EUCLIDEAN' | 'DOT_PRODUCT' | undefined;
  Projection?: IndexProjection | undefined;
  ItemCount?: number | undefined;
  IndexSizeBytes?: number | undefined;
  /** Attributes to filter by. A search must give a value for each "HASH". */
  SearchSchema?:
    | { AttributeName: string | undefined; SearchSchemaElementType: 'HASH' | 'INLINE_FILTER' | undefined }[]
    | undefined;
}
