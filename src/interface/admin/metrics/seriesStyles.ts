interface SeriesStyle {
  /** Sets the text colour, in which everything of the series is drawn. */
  color: string;
  dash?: string;
}

/** By the place of a series in its chart. */
const SERIES_STYLES: readonly SeriesStyle[] = [
  { color: 'text-accent-soft' },
  { color: 'text-faint', dash: '4 3' },
  { color: 'text-bad' },
  { color: 'text-type-number', dash: '2 2' },
];

export function seriesStyle(index: number): SeriesStyle {
  return SERIES_STYLES[index % SERIES_STYLES.length]!;
}
