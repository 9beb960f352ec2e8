import type { GetMetricDataOutput } from '@aws-sdk/client-cloudwatch';
import type { MetricSeries } from '../../../shared/protocol/tableTools';
import { isoTime } from '../isoTime';
import { TABLE_METRIC_SERIES } from './metricSeries';

/** Every series that is read about a table, with the points of all answers, oldest first. A later value replaces an earlier one. */
export function mergeMetricAnswers(answers: readonly GetMetricDataOutput[]): Record<string, MetricSeries> {
  const points = new Map(TABLE_METRIC_SERIES.map(({ id }) => [id, new Map<string, number>()]));
  for (const { Id, Timestamps = [], Values = [] } of answers.flatMap(answer => answer.MetricDataResults ?? [])) {
    Timestamps.forEach((timestamp, index) => {
      const time = isoTime(timestamp);
      const value = Values[index];
      if (time && value !== undefined && Number.isFinite(value)) points.get(Id ?? '')?.set(time, value);
    });
  }
  return Object.fromEntries(
    TABLE_METRIC_SERIES.map(({ id, unit, label, stat }) => {
      const sorted = [...(points.get(id) ?? [])].sort(([a], [b]) => (a < b ? -1 : 1));
      return [
        id,
        { timestamps: sorted.map(([time]) => time), values: sorted.map(([, value]) => value), unit, label, stat },
      ];
    }),
  );
}
