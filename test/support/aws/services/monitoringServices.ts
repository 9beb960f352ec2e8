/*
 * Answers metric, quota and embedding calls with values worked out from the request alone, so the
 * same input gives the same answer in every run. The handlers store nothing between calls, and the
 * three maps do not depend on each other.
 */
import type { ServiceOperation } from '../awsCall';

interface MetricQuery {
  Id: string;
  Label?: string;
  MetricStat?: { Metric: { MetricName: string }; Period: number };
  Period?: number;
}

/** CloudWatch with a calm wave for every metric, none of it measured. */
export const cloudWatchOperations: Record<string, ServiceOperation> = {
  GetMetricData: ({ input }) => {
    const start = Number(input.StartTime);
    const end = Number(input.EndTime);
    const results = (input.MetricDataQueries as MetricQuery[]).map(({ Id, Label = Id, MetricStat, Period }) => {
      const period = MetricStat?.Period ?? Period ?? 300;
      // The end time and an incomplete last period are left out: 1000 seconds at a period of 300
      // give 3 points, at 0, 300 and 600 seconds after the start.
      const Timestamps = Array.from(
        { length: Math.floor((end - start) / period) },
        (_, index) => start + index * period,
      );
      // The length of the `Id` sets both height and phase, so queries differ: two characters stay
      // within 4 and 36.
      const Values = Timestamps.map(time => Math.round(Id.length * (10 + 8 * Math.sin(time / 7200 + Id.length))));
      // Both arrays must turn together, since a value belongs to the timestamp at its index.
      if (input.ScanBy !== 'TimestampAscending') {
        Timestamps.reverse();
        Values.reverse();
      }
      return { Id, Label, Timestamps, Values, StatusCode: 'Complete' };
    });
    return { MetricDataResults: results };
  },
};

export const serviceQuotaOperations: Record<string, ServiceOperation> = {
  GetServiceQuota: ({ input: { ServiceCode, QuotaCode } }) => ({
    Quota: { ServiceCode, QuotaCode, Value: 40_000, Adjustable: true },
  }),
};

/** Embeddings that are the same for the same text, and of length 1. */
export const bedrockOperations: Record<string, ServiceOperation> = {
  InvokeModel: ({ input }) => {
    const text = String(input.inputText);
    const codes = [...text].map(character => character.codePointAt(0) ?? 0);
    const dimensions = Number(input.dimensions ?? 1536);
    // Positions weigh in, so 'ab' sums to 294 and 'ba' to 293. Starting from 1 keeps the sum above
    // zero for a text without characters, which would otherwise give a vector of length 0 and
    // divide to NaN.
    const raw = Array.from({ length: dimensions }, (_, index) =>
      Math.sin((index + 1) * codes.reduce((sum, code, position) => sum + code * (position + 1), 1)),
    );
    const length = Math.hypot(...raw);
    return { embedding: raw.map(value => value / length), inputTextTokenCount: text.split(/\s+/).length };
  },
};
