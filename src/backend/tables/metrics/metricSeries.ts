/*
 * Lists the series that are read about a table and builds one CloudWatch query for each. The
 * `scope` of a series decides which dimensions its query names, or that it becomes a search over
 * all operations. The `id` goes out with the query and comes back with its points, which
 * `mergeMetricAnswers` files under it, so no two series may share one.
 */
import type { MetricDataQuery } from '@aws-sdk/client-cloudwatch';
import { LATENCY_OPERATIONS, type MetricRange, type MetricSeries } from '../../../shared/protocol/tableTools';

const NAMESPACE = 'AWS/DynamoDB';

interface SeriesSource extends Pick<MetricSeries, 'label' | 'unit' | 'stat'> {
  id: string;
  metricName: string;
  /** What is measured: the table or one of its indexes, one operation on the table, or the whole account. */
  scope: 'index' | 'account' | { operation: string } | 'all-operations';
}

/**
 * A `Sum` counts the units of a whole period, not of a second: 600 units in a period of 60 seconds
 * are 10 per second. Provisioned capacity is a level, so it is averaged instead.
 */
const capacity = (id: string, label: string, metricName: string, stat = 'Sum'): SeriesSource => ({
  id,
  label,
  unit: 'Units',
  stat,
  metricName,
  scope: 'index',
});
const count = (id: string, label: string, metricName: string, scope: SeriesSource['scope']): SeriesSource => ({
  id,
  label,
  unit: 'Count',
  stat: 'Sum',
  metricName,
  scope,
});
/**
 * CloudWatch wants ids that start with a lowercase letter, which the prefix provides for operation
 * names such as `GetItem`.
 */
const latency = (operation: string): SeriesSource => ({
  id: `latency_${operation}`,
  label: `${operation} latency`,
  unit: 'Milliseconds',
  stat: 'Average',
  metricName: 'SuccessfulRequestLatency',
  scope: { operation },
});

/** Everything that is read about a table, in the order of the answer. */
export const TABLE_METRIC_SERIES: readonly SeriesSource[] = [
  capacity('consumedRead', 'Consumed read capacity', 'ConsumedReadCapacityUnits'),
  capacity('consumedWrite', 'Consumed write capacity', 'ConsumedWriteCapacityUnits'),
  capacity('provisionedRead', 'Provisioned read capacity', 'ProvisionedReadCapacityUnits', 'Average'),
  capacity('provisionedWrite', 'Provisioned write capacity', 'ProvisionedWriteCapacityUnits', 'Average'),
  count('readThrottle', 'Read throttle events', 'ReadThrottleEvents', 'index'),
  count('writeThrottle', 'Write throttle events', 'WriteThrottleEvents', 'index'),
  ...LATENCY_OPERATIONS.map(latency),
  count('systemErrors', 'System errors', 'SystemErrors', 'all-operations'),
  count('userErrors', 'User errors (account)', 'UserErrors', 'account'),
];

/** Lengths in seconds. */
export const RANGES: Readonly<Record<MetricRange, { length: number; period: number }>> = {
  '1h': { length: 3_600, period: 60 },
  '6h': { length: 21_600, period: 300 },
  '24h': { length: 86_400, period: 300 },
  '7d': { length: 604_800, period: 3_600 },
};

export function buildMetricQueries(tableName: string, range: MetricRange, indexName?: string): MetricDataQuery[] {
  const { period: Period } = RANGES[range];
  return TABLE_METRIC_SERIES.map(({ id: Id, label: Label, stat: Stat, metricName: MetricName, scope }) => {
    const query = { Id, Label, ReturnData: true };
    // System errors are published for each operation separately. The search finds those of this
    // table, and `SUM` adds them up to one series.
    if (scope === 'all-operations') {
      const search = `{${NAMESPACE},Operation,TableName} MetricName="${MetricName}" TableName="${tableName}"`;
      return { ...query, Expression: `SUM(SEARCH('${search}', '${Stat}', ${Period}))`, Period };
    }
    const Dimensions = dimensionsOf(scope, tableName, indexName);
    return { ...query, MetricStat: { Metric: { Namespace: NAMESPACE, MetricName, Dimensions }, Period, Stat } };
  });
}

function dimensionsOf(scope: SeriesSource['scope'], tableName: string, indexName: string | undefined) {
  // User errors are published without dimensions. A query that named the table would match no
  // metric.
  if (scope === 'account') return [];
  const table = { Name: 'TableName', Value: tableName };
  // An index name has no effect here: latencies are those of the whole table.
  if (typeof scope === 'object') return [table, { Name: 'Operation', Value: scope.operation }];
  // CloudWatch treats each set of dimensions as a metric of its own, so the table's name alone
  // does not bring in the figures of its indexes.
  return indexName ? [table, { Name: 'GlobalSecondaryIndexName', Value: indexName }] : [table];
}
