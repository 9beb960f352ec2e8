/*
 * Checks the formats, the axis and the points directly, and the panel through a fake platform.
 * Each metrics request stays open in `waiting` until a test answers it, so the tests decide in
 * which order answers arrive. The expected clock times are those of UTC, while the code formats
 * local time, so the tests need a zone that agrees with UTC on that date.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, describe, expect, test } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { pretendGridSize } from '../../../../test/support/gridLayout';
import type { MetricsRequest, MetricsResult } from '../../../shared/protocol/tableTools';
import { setPlatform } from '../../platform';
import { niceCeiling } from './chartScale';
import { MetricsPanel } from './MetricsPanel';
import { toChartPoints } from './metricCharts';
import { formatAxisTime, formatMetricValue } from './metricFormats';

test.each([
  [undefined, '–'],
  [Number.NaN, '–'],
  [2_500_000_000, '2.5B'],
  [1_000_000, '1.0M'],
  [12_345, '12.3k'],
  [5432, '5432'],
  [12.04, '12'],
  [0.5, '0.5'],
  [0, '0'],
])('the value %s reads %s', (value, text) => {
  expect(formatMetricValue(value)).toBe(text);
  // Skips undefined, NaN and 0. The dash stays as it is, without "ms".
  if (value) expect(formatMetricValue(value, 'Milliseconds')).toBe(text === '–' ? text : `${text} ms`);
});

// Covers zero, a fraction, an exact step, the jump to the next power of ten and a value above 100.
// The comparison is approximate because powers such as 0.1 are not exact in floating point.
test.each([
  [0, 1],
  [0.3, 0.5],
  [2, 2],
  [7, 10],
  [120, 200],
])('an axis up to %s ends at %s', (value, ceiling) => expect(niceCeiling(value)).toBeCloseTo(ceiling));

test('only long axes say the day', () => {
  const time = Date.parse('2025-03-14T09:05:00Z');
  // The second span is one millisecond longer than a day, which is where the date appears.
  expect([formatAxisTime(time, 86_400_000), formatAxisTime(time, 86_400_001)]).toEqual(['09:05', '03/14 09:05']);
});

test('what is no point is left out, and nothing else', () => {
  // "soon" takes its value 2 with it, and the fourth timestamp has no value. The two that remain
  // are sorted by time, which puts 3 before 1.
  const timestamps = ['2025-03-14T09:05:00Z', 'soon', '2025-03-14T09:04:00Z', '2025-03-14T09:06:00Z'];
  const values = [1, 2, 3];
  expect(toChartPoints({ timestamps, values, unit: '', label: '', stat: '' }).map(({ v }) => v)).toEqual([3, 1]);
});

/**
 * One open request, with the function that resolves it.
 */
interface Question {
  request: MetricsRequest;
  answer: (facts: Partial<MetricsResult>) => Promise<void>;
}

describe('the panel', () => {
  const ORDERS = 'dev#eu-west-1#orders';
  let fake: FakePlatform;
  let waiting: Question[];

  beforeEach(() => {
    pretendGridSize(800, 600);
    fake = createFakePlatform();
    setPlatform(fake);
    waiting = [];
    const window = { period: 60, start: '2025-03-14T09:00:00Z', end: '2025-03-14T10:00:00Z' };
    fake.onInvoke(
      'METRICS_REQUEST',
      request =>
        new Promise(resolve => {
          // `act` lets React apply the updates before the test goes on. `facts` is spread last, so
          // it can replace the empty series or add an error.
          const answer: Question['answer'] = facts =>
            act(async () => resolve({ ...request, ...window, series: {}, ...facts }));
          // Positions follow the order of asking, so `waiting[0]` is the request that the panel
          // makes when it is first rendered.
          waiting.push({ request, answer });
        }),
    );
    render(<MetricsPanel tablePath={ORDERS} schema={{ GlobalSecondaryIndexes: [{ IndexName: 'byDate' } as never] }} />);
  });

  // Points one minute apart. The minute has a single digit here, so at most ten values give valid
  // times.
  const series = (...values: number[]) => ({
    timestamps: values.map((_, index) => `2025-03-14T09:0${index}:00Z`),
    values,
    unit: '',
    label: '',
    stat: '',
  });
  // The label of the chart is the bare title even when an index is chosen, so this finds a card in
  // both cases.
  const card = (title: string) => screen.getByRole('img', { name: title }).closest('figure')!;
  // Only the circles for hovering carry a title, so each point is read once.
  const pointsOf = (title: string) =>
    Array.from(card(title).querySelectorAll('circle title'), point => point.textContent);

  test('compares capacity by the second, and says how much was consumed in all', async () => {
    // 600 and 1200 in a period of 60 seconds are 10 and 20 a second, while the provisioned 25
    // stays as it is.
    await waiting[0]!.answer({ series: { consumedRead: series(600, 1200), provisionedRead: series(25, 25) } });
    expect(pointsOf('Read capacity units')).toEqual([
      'Consumed: 10 Units at 2025-03-14 09:00',
      'Consumed: 20 Units at 2025-03-14 09:01',
      'Provisioned: 25 Units at 2025-03-14 09:00',
      'Provisioned: 25 Units at 2025-03-14 09:01',
    ]);
    expect(card('Read capacity units').textContent).toContain('total 1800, last 20');
    expect(card('Scan').textContent).toContain('No data in this range');
  });

  test('counts reads and writes that were throttled, of which AWS reports only those that there were', async () => {
    // `readThrottle` is missing from this answer, and the total is 30 + 12 = 42. With 8 reads in
    // the next answer it becomes 50.
    await waiting[0]!.answer({ series: { writeThrottle: series(30, 12) } });
    expect(card('Throttle events').textContent).toContain('total 42');
    await userEvent.click(screen.getByRole('button', { name: 'Refresh metrics' }));
    await waiting[1]!.answer({ series: { readThrottle: series(8), writeThrottle: series(30, 12) } });
    expect(card('Throttle events').textContent).toContain('total 50');
    expect(card('System errors').textContent).not.toContain('total');
  });

  test('shows the answer to the last question only', async () => {
    const user = userEvent.setup({ delay: null });
    await user.click(screen.getByRole('radio', { name: '7d' }));
    await user.selectOptions(screen.getByRole('combobox'), 'byDate');
    // The table is asked for with an undefined index, although the panel holds an empty string.
    expect(waiting.map(({ request }) => [request.range, request.indexName])).toEqual([
      ['1h', undefined],
      ['7d', undefined],
      ['7d', 'byDate'],
    ]);
    await waiting[2]!.answer({ series: { latency_Scan: series(4, 8) } });
    // The answer to an older question arrives last and must not replace the charts of the newer
    // one.
    await waiting[1]!.answer({ error: { kind: 'aws', message: 'Late' } });
    expect(card('Scan').textContent).toContain('avg 6 ms, max 8 ms');
    expect(screen.getByText('Read capacity units, byDate')).toBeDefined();

    await user.click(screen.getByRole('button', { name: 'Refresh metrics' }));
    // The refresh has no answer yet, and the old charts are still there.
    expect(card('Scan')).toBeDefined();
    // A failed refresh replaces the charts with an alert that offers another try.
    await waiting[3]!.answer({ error: { kind: 'access-denied', code: 'AccessDenied', message: 'Not yours' } });
    expect(screen.getByRole('alert').textContent).toMatch(/Access denied.*Not yours.*AccessDenied/);
    await user.click(screen.getByRole('button', { name: 'Try again' }));
    await waiting[4]!.answer({ error: { kind: 'unsupported', message: 'Local.' } });
    // Title and message are separate elements, so their texts join without a space.
    expect(screen.getByRole('status').textContent).toBe('Metrics not availableLocal.');
  });
});
