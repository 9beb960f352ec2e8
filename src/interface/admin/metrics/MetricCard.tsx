/*
 * Frames a `LineChart` with a caption, a short summary and, where there is more than one line, a
 * legend. The name of the index is added only to charts that are scoped to it, so figures of the
 * whole table are not taken for those of the index.
 */
import { LineChart } from './LineChart';
import { type MetricChart, metricSummaryText } from './metricCharts';
import { seriesStyle } from './seriesStyles';

export interface MetricCardProps {
  chart: MetricChart;
  /** Empty for the table itself. */
  indexName: string;
  /**
   * Milliseconds since 1970. Cards with the same bounds share one time axis, even where their
   * points cover less of it.
   */
  start: number;
  end: number;
}

/** A chart with its title, its most important figures and the names of its lines. */
export function MetricCard({ chart, indexName, start, end }: MetricCardProps) {
  const { title, unit, series, indexScoped } = chart;
  return (
    <figure className="min-w-0 rounded-panel border border-line bg-panel p-3">
      <figcaption className="mb-2 flex items-baseline gap-2">
        <h4 className="min-w-0 flex-1 font-semibold wrap-anywhere">
          {title}
          {indexScoped && indexName && `, ${indexName}`}
        </h4>
        <span className="shrink-0 text-faint text-small tabular-nums">{metricSummaryText(chart)}</span>
      </figcaption>
      <LineChart series={series} unit={unit} label={title} start={start} end={end} />
      {series.length > 1 && (
        <ul className="mt-1 flex gap-4 pl-11 text-small text-soft">
          {series.map(({ id, name }, index) => {
            // The same position gives the same colour and dash as in the chart.
            const { color, dash } = seriesStyle(index);
            return (
              <li key={id} className="flex items-center gap-1.5">
                <svg aria-hidden width={18} height={2} className={color}>
                  <line x2={18} y1={1} y2={1} className="stroke-2 stroke-current" strokeDasharray={dash} />
                </svg>
                {name}
              </li>
            );
          })}
        </ul>
      )}
    </figure>
  );
}
