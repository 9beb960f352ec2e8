/*
 * Lets the user choose a time range and an index, and shows what `useMetrics` returns for them.
 * Its state is loading, failed or ready, and each has its own view below the toolbar. Refreshing
 * is a flag of the ready state, so the charts stay visible meanwhile. `MetricSections` turns a
 * result into sections of cards.
 */
import RefreshCw from 'lucide-react/icons/refresh-cw';
import { useMemo, useState } from 'react';
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import type { TableDescription } from '../../../shared/protocol/tables';
import { METRIC_RANGES, type MetricRange, type MetricsResult } from '../../../shared/protocol/tableTools';
import { Button, Callout, Heading, NativeSelect, SegmentedControl, Spinner } from '../../ui';
import { FailureNotice } from '../parts/FailureNotice';
import { failureTitle } from '../parts/failureTitle';
import { MetricCard } from './MetricCard';
import { buildMetricSections } from './metricCharts';
import { useMetrics } from './useMetrics';

/**
 * Completes the sentence of the empty notice, as in "No data points in the last 24 hours"; the
 * control itself shows the short keys. The `Record` type makes the compiler ask for a label when a
 * range is added.
 */
const METRIC_RANGE_LABELS: Record<MetricRange, string> = {
  '1h': '1 hour',
  '6h': '6 hours',
  '24h': '24 hours',
  '7d': '7 days',
};

export interface MetricsPanelProps {
  tablePath: string;
  schema: Pick<TableDescription, 'GlobalSecondaryIndexes'>;
}

/** What CloudWatch has measured of a table, or of one of its indexes. */
export function MetricsPanel({ tablePath, schema }: MetricsPanelProps) {
  const [range, setRange] = useState<MetricRange>('1h');
  // The empty string stands for the table itself, as the value of its option in the select.
  const [indexName, setIndexName] = useState('');
  // `load` serves the retry after a failure, `refresh` the button above charts that are already
  // there.
  const { state, load, refresh } = useMetrics(tablePath, range, indexName);
  // A description without indexes gives an empty list, and the select is then left out.
  const indexes = schema.GlobalSecondaryIndexes?.map(index => index.IndexName) ?? [];
  const isRefreshing = state.status === 'ready' && state.isRefreshing;

  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center gap-3">
        <SegmentedControl
          aria-label="Time range"
          size="xs"
          options={METRIC_RANGES.map(value => ({ value, label: value }))}
          value={range}
          onChange={setRange}
        />
        {indexes.length > 0 && (
          <>
            <span className="text-soft">Index</span>
            <NativeSelect
              aria-label="Global secondary index"
              size="xs"
              options={[{ value: '', label: 'Table (base)' }, ...indexes.map(name => ({ value: name, label: name }))]}
              value={indexName}
              onChange={setIndexName}
            />
          </>
        )}
        <span className="ml-auto text-bar text-faint">
          {state.status === 'ready' && <Period metrics={state.metrics} />}
        </span>
        <Button
          size="xs"
          icon={RefreshCw}
          aria-label="Refresh metrics"
          minWidth="116px"
          isDisabled={state.status === 'loading' || isRefreshing}
          onClick={refresh}
        >
          {isRefreshing ? 'Refreshing…' : 'Refresh'}
        </Button>
      </div>
      {state.status === 'loading' && <Spinner label="Loading CloudWatch metrics…" />}
      {state.status === 'failed' && <MetricsFailure error={state.error} onRetry={load} />}
      {state.status === 'ready' && <MetricSections metrics={state.metrics} />}
    </div>
  );
}

function Period({ metrics: { period, start, end } }: { metrics: MetricsResult }) {
  // `period` is in seconds: 300 reads "5m" and 3600 reads "1h".
  return <span title={`${start} – ${end}`}>period {period >= 3600 ? `${period / 3600}h` : `${period / 60}m`}</span>;
}

function MetricsFailure({ error, onRetry }: { error: ControlPlaneError; onRetry: () => void }) {
  const { kind, message } = error;
  // This kind is shown as a status with its message and without a retry button, unlike the other
  // failures.
  if (kind === 'unsupported') {
    return (
      <Callout tone="warning" icon role="status" title="Metrics not available">
        {message}
      </Callout>
    );
  }
  // Both kinds below share this title. For others, such as denied access, the choice is left to
  // `failureTitle`.
  const rejected = 'CloudWatch rejected the request';
  const title = failureTitle(error, { aws: rejected, validation: rejected });
  return <FailureNotice title={title} error={error} onRetry={onRetry} />;
}

function MetricSections({ metrics }: { metrics: MetricsResult }) {
  // Each call builds new arrays. Keeping them for the same `metrics` lets the memoised `LineChart`
  // skip a render when its other props are unchanged too.
  const sections = useMemo(() => buildMetricSections(metrics), [metrics]);
  // The index comes from the result and not from the select, so the titles name what the figures
  // belong to. A result for the table has none.
  const { indexName = '', range, series, start, end } = metrics;
  // Also true for a result without any series. The notice then stands above the charts, which are
  // still drawn.
  const isEmpty = Object.values(series).every(({ values }) => values.length === 0);
  return (
    <>
      {isEmpty && (
        <Callout icon title={`No data points in the last ${METRIC_RANGE_LABELS[range]}`}>
          CloudWatch has not reported activity for this {indexName ? 'index' : 'table'} in the selected window. Traffic
          shows up after a few minutes.
        </Callout>
      )}
      {sections.map(({ title, charts }) => (
        <section key={title} aria-label={title}>
          <Heading className="mb-2">{title}</Heading>
          <div className="grid grid-cols-[repeat(auto-fill,minmax(280px,1fr))] gap-3">
            {charts.map(chart => (
              <MetricCard
                key={chart.key}
                chart={chart}
                indexName={indexName}
                start={Date.parse(start)}
                end={Date.parse(end)}
              />
            ))}
          </div>
        </section>
      ))}
    </>
  );
}
