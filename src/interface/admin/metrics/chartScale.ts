/*
 * Maps times and values to pixels for `LineChart`. `scaleOf` settles the time range and the top of
 * the axis, and `linePath` uses the resulting functions to write the path of a series.
 */
import type { ChartPoint, ChartSeries } from './metricCharts';

/** Room for the labels around the plot, in pixels. */
export const PADDING = { left: 44, right: 10, top: 8, bottom: 20 };
export const HEIGHT = 140;

export interface ChartScale {
  /** Milliseconds since 1970. */
  start: number;
  end: number;
  /** The value at the top of the plot, whose bottom is 0. */
  ceiling: number;
  x(time: number): number;
  y(value: number): number;
}

export interface TimeWindow {
  start?: number | undefined;
  end?: number | undefined;
}

export function scaleOf(series: readonly ChartSeries[], width: number, window: TimeWindow): ChartScale {
  const points = series.flatMap(({ points }) => points);
  const times = points.map(({ t }) => t);
  const start = window.start ?? (times.length > 0 ? Math.min(...times) : 0);
  // Without points `Math.max()` is -Infinity. The next line then sets the end to one millisecond
  // after the start, so `x` does not divide by zero.
  const latest = window.end !== undefined && window.end > start ? window.end : Math.max(...times);
  const end = latest > start ? latest : start + 1;
  const ceiling = niceCeiling(Math.max(0, ...points.map(({ v }) => v)));
  const plotWidth = width - PADDING.left - PADDING.right;
  const plotHeight = HEIGHT - PADDING.top - PADDING.bottom;
  return {
    start,
    end,
    ceiling,
    // With a width of 320 the plot is 266 wide, so the middle of the range lies at 44 + 133 = 177.
    x: time => PADDING.left + ((time - start) / (end - start)) * plotWidth,
    // SVG counts downwards: 0 lies at 120 and the ceiling at 8.
    y: value => PADDING.top + plotHeight - (value / ceiling) * plotHeight,
  };
}

/** The next value that reads well on an axis. */
export function niceCeiling(value: number): number {
  if (value <= 0) return 1;
  const power = 10 ** Math.floor(Math.log10(value));
  // For 120 the power is 100, and 1.2 fits under 2, which gives 200. For 7 no step fits, so it
  // becomes 10.
  const step = [1, 2, 5].find(step => value / power <= step) ?? 10;
  return step * power;
}

export function linePath(points: readonly ChartPoint[], { x, y }: ChartScale): string {
  return points.map(({ t, v }, index) => `${index === 0 ? 'M' : 'L'}${x(t).toFixed(1)} ${y(v).toFixed(1)}`).join('');
}
