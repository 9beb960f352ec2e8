import type { Item } from '../../values/types';
import type { ControlPlaneError } from '../tableSettings';

/*
 * Metrics
 */

export const METRIC_RANGES = ['1h', '6h', '24h', '7d'] as const;
export type MetricRange = (typeof METRIC_RANGES)[number];

/** The operations whose latency is measured, each as the series "latency_" with its name. */
export const LATENCY_OPERATIONS = [
  'GetItem',
  'PutItem',
  'UpdateItem',
  'DeleteItem',
  'Query',
  'Scan',
  'BatchGetItem',
  'BatchWriteItem',
] as const;

export interface MetricsRequest {
  tablePath: string;
  range: MetricRange;
  indexName?: string | undefined;
}

export interface MetricsResult extends MetricsRequest {
  /** Seconds between two points; "Sum" adds up what happened in them. */
  period: number;
  /** ISO 8601, as `end`. */
  start: string;
  end: string;
  series: Record<string, MetricSeries>;
  error?: ControlPlaneError | undefined;
}

export interface MetricSeries {
  /** ISO 8601, oldest first, one for each value. */
  timestamps: string[];
  values: number[];
  unit: string;
  label: string;
  stat: string;
}

/*
 * Samples of items
 */

export const SCHEMA_SAMPLE_LIMITS = [100, 500, 1000] as const;
export type SchemaSampleLimit = (typeof SCHEMA_SAMPLE_LIMITS)[number];

export interface SchemaSampleRequest {
  tablePath: string;
  limit: SchemaSampleLimit;
}

export interface SchemaSample {
  items: Item[];
  /** The table has items beyond the sample. */
  hasMore: boolean;
  consumedCapacity: number;
  /** Milliseconds since 1970. */
  sampledAt: number;
  error?: string | undefined;
}
