/*
 * Draws one SVG chart as wide as its container. `useWidth` measures the surrounding element,
 * `scaleOf` turns that width, the series and the time window into the pixel functions `x` and `y`,
 * and the grid, labels, lines and points are placed with them. The view box has the size of the
 * element, so one unit is one pixel and the texts keep their size.
 */
import { memo, useCallback, useState } from 'react';
import { HEIGHT, linePath, PADDING, scaleOf, type TimeWindow } from './chartScale';
import type { ChartSeries } from './metricCharts';
import { formatAxisTime, formatMetricValue, formatPointTime } from './metricFormats';
import { seriesStyle } from './seriesStyles';

export interface LineChartProps extends TimeWindow {
  series: readonly ChartSeries[];
  unit: string;
  label: string;
}

/** Values over time, as wide as there is room. */
export const LineChart = memo(function LineChart({ series, unit, label, start, end }: LineChartProps) {
  const [width, measure] = useWidth(320);
  const scale = scaleOf(series, width, { start, end });
  const { ceiling, x, y } = scale;
  const right = width - PADDING.right;
  // The outer labels grow inwards from the ends of the axis, so they do not run past the plot. The
  // anchors differ from each other and serve as keys.
  const times = [
    { time: scale.start, anchor: 'start' },
    { time: (scale.start + scale.end) / 2, anchor: 'middle' },
    { time: scale.end, anchor: 'end' },
  ] as const;
  // A series without measurements is still in the list with no points, so the length of `series`
  // would not tell.
  const hasPoints = series.some(({ points }) => points.length > 0);
  return (
    <div ref={measure}>
      <svg
        role="img"
        aria-label={label}
        width={width}
        height={HEIGHT}
        viewBox={`0 0 ${width} ${HEIGHT}`}
        className="block overflow-visible text-[10px] tabular-nums"
      >
        <title>{label}</title>
        {[0, ceiling / 2, ceiling].map(value => (
          <g key={value}>
            <line x1={PADDING.left} x2={right} y1={y(value)} y2={y(value)} className="stroke-line" />
            <text x={PADDING.left - 4} y={y(value) + 3} textAnchor="end" className="fill-current text-faint">
              {formatMetricValue(value)}
            </text>
          </g>
        ))}
        {times.map(({ time, anchor }) => (
          <text key={anchor} x={x(time)} y={HEIGHT - 6} textAnchor={anchor} className="fill-current text-faint">
            {formatAxisTime(time, scale.end - scale.start)}
          </text>
        ))}
        {!hasPoints && (
          <text
            x={(PADDING.left + right) / 2}
            y={y(ceiling / 2) - 6}
            textAnchor="middle"
            className="fill-current text-bar text-faint"
          >
            No data in this range
          </text>
        )}
        {series.map(({ id, name, points }, index) => {
          // The style depends on the position in `series`. The legend in `MetricCard` counts the
          // same way, so both must keep the same order.
          const { color, dash } = seriesStyle(index);
          return (
            <g key={id} className={color}>
              {points.length > 1 && (
                <path
                  d={linePath(points, scale)}
                  className="fill-none stroke-[1.5] stroke-current"
                  strokeDasharray={dash}
                  strokeLinejoin="round"
                  strokeLinecap="round"
                  vectorEffect="non-scaling-stroke"
                />
              )}
              {points.length === 1 && <circle cx={x(points[0]!.t)} cy={y(points[0]!.v)} r={2.5} fill="currentColor" />}
              {points.map(({ t, v }) => (
                <circle key={t} cx={x(t)} cy={y(v)} r={5} className="fill-current opacity-0 hover:opacity-40">
                  <title>{pointText(name, unit, t, v)}</title>
                </circle>
              ))}
            </g>
          );
        })}
      </svg>
    </div>
  );
});

function pointText(name: string, unit: string, time: number, value: number): string {
  // `formatMetricValue` adds "ms" itself, so the unit is left out below for milliseconds: "Scan: 6
  // ms at …", but "Consumed: 10 Units at …".
  const amount = formatMetricValue(value, unit);
  return `${name}: ${amount}${unit === 'Milliseconds' ? '' : ` ${unit}`} at ${formatPointTime(time)}`;
}

/** The width of the element that the function is given to as its `ref`. */
function useWidth(initialWidth: number) {
  const [width, setWidth] = useState(initialWidth);
  // The function must stay the same between renders. React would otherwise detach and attach the
  // ref after each render and make a new observer every time.
  const measure = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    // A hidden element has a `clientWidth` of 0. The last known width is kept then, as the plot
    // would get a negative width.
    const sizes = new ResizeObserver(() => setWidth(known => element.clientWidth || known));
    sizes.observe(element);
    // React calls this when the element goes away, which ends the observation.
    return () => sizes.disconnect();
  }, []);
  return [width, measure] as const;
}
