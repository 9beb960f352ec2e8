/*
 * Turns the raw series of a result into the sections, charts and lines that the panel shows.
 * `toChartPoints` pairs and sorts the measurements, `buildMetricSections` groups them by fixed
 * ids, and `metricSummaryText` condenses a finished chart into its caption. An id that the result
 * lacks still gives a series, with no points and a total of 0.
 */
import { LATENCY_OPERATIONS, type MetricSeries, type MetricsResult } from '../../../shared/protocol/tableTools';
import { formatMetricValue } from './metricFormats';

export interface ChartPoint {
  /** Milliseconds since 1970. */
  t: number;
  v: number;
}

export interface ChartSeries {
  id: string;
  name: string;
  /** Oldest first. */
  points: ChartPoint[];
  /** The sum of what was measured. */
  total: number;
}

export interface MetricChart {
  key: string;
  title: string;
  unit: 'Units' | 'Count' | 'Milliseconds';
  /** It shows the chosen index instead of the table. */
  indexScoped: boolean;
  series: ChartSeries[];
}

export interface MetricSection {
  title: string;
  charts: MetricChart[];
}

/** Consumed capacity is summed up over each period; provisioned capacity is what may be consumed in a second. */
const PER_SECOND = ['consumedRead', 'consumedWrite'];

export function buildMetricSections({ series, period }: Pick<MetricsResult, 'series' | 'period'>): MetricSection[] {
  // `names` maps the id of a series to its label. The order of its entries matters: it sets the
  // style of the lines, and the first one feeds the summary of charts that do not count events.
  const chartOf = (chart: Omit<MetricChart, 'series'>, names: Record<string, string>): MetricChart => ({
    ...chart,
    series: Object.entries(names).map(([id, name]) => {
      const measured = toChartPoints(series[id]);
      // 600 units consumed in a period of 60 seconds become 10 a second, comparable with
      // provisioned capacity. The total below is taken before this division and stays the full
      // amount.
      const divisor = PER_SECOND.includes(id) ? period : 1;
      return {
        id,
        name,
        points: measured.map(({ t, v }) => ({ t, v: v / divisor })),
        total: measured.reduce((sum, { v }) => sum + v, 0),
      };
    }),
  });
  const capacity = { unit: 'Units', indexScoped: true } as const;
  const errors = { unit: 'Count', indexScoped: false } as const;
  return [
    {
      title: 'Capacity',
      charts: [
        chartOf(
          { ...capacity, key: 'read', title: 'Read capacity units' },
          { consumedRead: 'Consumed', provisionedRead: 'Provisioned' },
        ),
        chartOf(
          { ...capacity, key: 'write', title: 'Write capacity units' },
          { consumedWrite: 'Consumed', provisionedWrite: 'Provisioned' },
        ),
        chartOf(
          { ...capacity, key: 'throttle', title: 'Throttle events', unit: 'Count' },
          { readThrottle: 'Read', writeThrottle: 'Write' },
        ),
      ],
    },
    {
      title: 'Successful request latency (average)',
      charts: LATENCY_OPERATIONS.map(operation => {
        // One string is both the key of the chart and the id of its series, such as
        // `latency_Scan`.
        const key = `latency_${operation}`;
        return chartOf({ key, title: operation, unit: 'Milliseconds', indexScoped: false }, { [key]: operation });
      }),
    },
    {
      title: 'Errors',
      charts: [
        chartOf({ ...errors, key: 'systemErrors', title: 'System errors' }, { systemErrors: 'System errors' }),
        chartOf({ ...errors, key: 'userErrors', title: 'User errors (account-wide)' }, { userErrors: 'User errors' }),
      ],
    },
  ];
}

/**
 * A timestamp that cannot be parsed, or that has no value at its position, is dropped together
 * with its partner. Filtering comes after pairing, so the remaining values keep their own times.
 */
export function toChartPoints({ timestamps, values }: MetricSeries = NO_SERIES): ChartPoint[] {
  return timestamps
    .map((timestamp, index) => ({ t: Date.parse(timestamp), v: values[index] ?? Number.NaN }))
    .filter(({ t, v }) => Number.isFinite(t) && Number.isFinite(v))
    .sort((a, b) => a.t - b.t);
}

/**
 * Defaults are evaluated at the call, so this may stand below the function that uses it.
 */
const NO_SERIES: MetricSeries = { timestamps: [], values: [], unit: '', label: '', stat: '' };

/** The facts of a chart in a few words: of its first series, or of all events that it counts. */
export function metricSummaryText({ unit, series }: MetricChart): string {
  if (unit === 'Count') {
    // Without points the summary is empty rather than "total 0", which would look like a
    // measurement.
    const hasPoints = series.some(({ points }) => points.length > 0);
    return hasPoints ? `total ${formatMetricValue(series.reduce((sum, { total }) => sum + total, 0))}` : '';
  }
  const [first] = series;
  const last = first?.points.at(-1);
  if (!first || !last) return '';
  if (unit === 'Milliseconds') {
    const max = first.points.reduce((highest, { v }) => Math.max(highest, v), 0);
    // A plain mean over the points, in which each period weighs the same: 4 and 8 give "avg 6 ms,
    // max 8 ms".
    return `avg ${formatMetricValue(first.total / first.points.length, unit)}, max ${formatMetricValue(max, unit)}`;
  }
  // For capacity the two figures differ in kind: consuming 600 and then 1200 in periods of 60
  // seconds reads "total 1800, last 20", where 20 is per second.
  return `total ${formatMetricValue(first.total)}, last ${formatMetricValue(last.v)}`;
}
