/*
 * Answers a request for the CloudWatch metrics of a table. The request first becomes a result
 * without points whose time window is already fixed, and the read takes its range, index and
 * window from that result. The pages of the answer are collected and then merged into one record
 * of series. A table on an endpoint outside AWS gets an `unsupported` error without any request to
 * CloudWatch.
 */
import type { GetMetricDataOutput } from '@aws-sdk/client-cloudwatch';
import type { Handler } from '../../../shared/protocol/messaging';
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import { METRIC_RANGES, type MetricsRequest, type MetricsResult } from '../../../shared/protocol/tableTools';
import { controlPlaneError } from '../../../shared/text/controlPlaneError';
import { failureKindOf } from '../../../shared/text/failureKind';
import { cloudWatchClient } from '../../connections/awsClients';
import { isAwsEndpoint } from '../../connections/endpoints/isAwsEndpoint';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { toControlPlaneError } from '../toControlPlaneError';
import { mergeMetricAnswers } from './mergeMetricAnswers';
import { buildMetricQueries, RANGES } from './metricSeries';

/**
 * Limits the requests for one answer. When there are more pages, the series hold only the points
 * of the first 20.
 */
const MAX_PAGES = 20;
const AWS_ONLY =
  'CloudWatch metrics are only available for tables hosted on AWS. This table uses a local or custom endpoint, which does not publish metrics.';

/** Reads what CloudWatch has measured of a table or of one of its indexes. */
export function handleMetricsRequest(store: TableFinder, { now = () => new Date() } = {}): Handler<'METRICS_REQUEST'> {
  return serveTable('METRICS_REQUEST', store, {
    accepts: { range: 'any', indexName: 'text?' },
    echo: request => emptyMetrics(request, now()),
    isRepeatable: true,
    run: readTableMetrics,
    fail: failure => ({ error: toMetricsError(failure) }),
  });
}

/** The window ends with the last whole period. */
function emptyMetrics({ tablePath, indexName, range: wanted }: MetricsRequest, now: Date): MetricsResult {
  // `accepts` lets any range through, so an unknown one becomes an hour here, before `RANGES` is
  // looked up with it.
  const range = METRIC_RANGES.find(known => known === wanted) ?? '1h';
  const { length, period } = RANGES[range];
  // For `6h` the period is 300 seconds: at 10:07:42 the end is cut down to 10:05:00, and the start
  // is 04:05:00. A period that is still running would show too low a sum.
  const end = Math.floor(now.getTime() / 1000 / period) * period;
  const toText = (seconds: number) => new Date(seconds * 1000).toISOString();
  return { tablePath, range, indexName, period, start: toText(end - length), end: toText(end), series: {} };
}

async function readTableMetrics(
  { tableName, region, profile: { name, credentials, endpointUrl } }: DynamoTable,
  { range, indexName, start, end }: MetricsResult,
): Promise<Pick<MetricsResult, 'series' | 'error'>> {
  if (!isAwsEndpoint(endpointUrl)) {
    const error = controlPlaneError('unsupported', AWS_ONLY, { code: 'LOCAL_ENDPOINT' });
    // Merging no answers still gives each series with its label and unit, only without points.
    return { series: mergeMetricAnswers([]), error };
  }
  const timeouts = { connectTimeoutMs: 5_000, timeoutMs: 20_000 };
  const cloudWatch = await cloudWatchClient({ profile: name, region, credentials, ...timeouts });
  const answers: GetMetricDataOutput[] = [];
  const pages = cloudWatch.paginateGetMetricData(
    {
      MetricDataQueries: buildMetricQueries(tableName, range, indexName),
      StartTime: new Date(start),
      EndTime: new Date(end),
      ScanBy: 'TimestampAscending',
    },
    { stopOnSameToken: true },
  );
  // `push` gives the new count, so the loop ends once the 20th page has been kept, without asking
  // for another.
  for await (const answer of pages) if (answers.push(answer) === MAX_PAGES) break;
  return { series: mergeMetricAnswers(answers) };
}

/** Where no CloudWatch answers, there is none: that is no fault of the table. */
function toMetricsError(failure: unknown): ControlPlaneError {
  const error = toControlPlaneError(failure, 'METRICS_FAILED');
  // The code of the failure is kept, in the message too; only the kind and the message are
  // replaced.
  if (failureKindOf(failure) !== 'unreachable' && error.kind !== 'unsupported') return error;
  const message = `CloudWatch is not reachable for this table (${error.code}). ${AWS_ONLY}`;
  return { ...error, kind: 'unsupported', message };
}
