/*
 * Checks which CloudWatch queries the metrics handler sends and what it makes of the answers, with
 * a scripted AWS server in place of the real service. The tests share one server and one table,
 * and the helper that sends a request fixes the clock, so time windows can be written out as
 * literals. A test scripts a reply or a failure first, sends the request, and then looks at the
 * result or at the call the server recorded last. Changes to the shared profile or to the server
 * address have to be taken back within the test that makes them.
 */
import type { MetricDataQuery } from '@aws-sdk/client-cloudwatch';
import { beforeAll, expect, test } from 'vitest';
import { type AwsTable, awsForTests, createAwsTable } from '../../../../test/support/awsTable';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { MetricsRequest } from '../../../shared/protocol/tableTools';
import { sendAwsRequestsTo } from '../../connections/clients/awsStandIn';
import { handleMetricsRequest } from './handleMetricsRequest';

const server = awsForTests();
let orders: AwsTable;

beforeAll(async () => {
  orders = await createAwsTable('orders');
});

/**
 * The range is widened to a plain string so that a test can also send one the protocol does not
 * know, such as "30d". What the caller passes is spread last and replaces the defaults.
 */
function read(request: Omit<Partial<MetricsRequest>, 'range'> & { range?: string } = {}) {
  const handle = handleMetricsRequest(orders.store, { now: () => new Date('2025-03-14T10:07:42Z') });
  return handle({} as MessageEvent, { tablePath: orders.tablePath, range: '1h', ...request } as MetricsRequest);
}

// The clock stands at 10:07:42. With a period of 60 seconds the end is cut to 10:07:00 and the
// start lies one hour before it; with 3600 seconds the end is cut to 10:00:00 and the start lies
// seven days before. The unknown "30d" is answered as "1h".
test.each([
  { range: '1h', used: '1h', period: 60, start: '2025-03-14T09:07:00.000Z', end: '2025-03-14T10:07:00.000Z' },
  { range: '7d', used: '7d', period: 3600, start: '2025-03-07T10:00:00.000Z', end: '2025-03-14T10:00:00.000Z' },
  { range: '30d', used: '1h', period: 60, start: '2025-03-14T09:07:00.000Z', end: '2025-03-14T10:07:00.000Z' },
])('the range $range is read in whole periods', async ({ range, used, ...window }) => {
  const metrics = await read({ range });
  expect(metrics).toMatchObject({ range: used, ...window });
  expect(metrics.error).toBeUndefined();
  const { input } = server.aws.callsOf('GetMetricData').at(-1)!;
  // The recorded request holds times as seconds since 1970, while Date.parse gives milliseconds.
  const seconds = (time: string) => Date.parse(time) / 1000;
  expect(input).toMatchObject({ StartTime: seconds(window.start), EndTime: seconds(window.end) });
});

test('an index has its own capacity, and shares everything else with its table', async () => {
  await read({ indexName: 'byDate' });
  const { input } = server.aws.callsOf('GetMetricData').at(-1)!;
  // A query is reduced to its id and either its expression or its joined dimension values. An
  // empty dimension list joins to '', which is what userErrors is expected to give.
  const described = (input.MetricDataQueries as MetricDataQuery[]).map(({ Id, Expression, MetricStat }) => [
    Id,
    Expression ?? MetricStat?.Metric?.Dimensions?.map(({ Value }) => Value).join(),
  ]);
  expect(described).toEqual([
    ...['consumedRead', 'consumedWrite', 'provisionedRead', 'provisionedWrite', 'readThrottle', 'writeThrottle'].map(
      id => [id, 'orders,byDate'],
    ),
    ...['GetItem', 'PutItem', 'UpdateItem', 'DeleteItem', 'Query', 'Scan', 'BatchGetItem', 'BatchWriteItem'].map(
      operation => [`latency_${operation}`, `orders,${operation}`],
    ),
    [
      'systemErrors',
      `SUM(SEARCH('{AWS/DynamoDB,Operation,TableName} MetricName="SystemErrors" TableName="orders"', 'Sum', 60))`,
    ],
    ['userErrors', ''],
  ]);
});

test('the points of all pages come in their order, the later value for each time', async () => {
  const page = (Timestamps: number[], Values: number[], NextToken?: string) => ({
    times: 1,
    reply: { MetricDataResults: [{ Id: 'consumedRead', Timestamps, Values }], NextToken },
  });
  // Second 60 occurs on both pages, so the 9 of the second page replaces the 1. Second 180 has no
  // matching value and is dropped. Sorted by time, this leaves 9 at one minute and 2 at two
  // minutes.
  server.aws.script('GetMetricData', page([120, 60], [2, 1], 'more'));
  server.aws.script('GetMetricData', page([60, 180], [9], 'more'));
  const { series } = await read();
  expect(series.consumedRead).toEqual({
    timestamps: ['1970-01-01T00:01:00.000Z', '1970-01-01T00:02:00.000Z'],
    values: [9, 2],
    unit: 'Units',
    label: 'Consumed read capacity',
    stat: 'Sum',
  });
  expect(Object.keys(series)).toHaveLength(16);
});

test.each([
  { code: 'AccessDenied', kind: 'access-denied', text: 'Scripted' },
  { code: 'InvalidAction', kind: 'unsupported', text: 'CloudWatch is not reachable for this table (InvalidAction).' },
  { code: 'InvalidParameterValueException', kind: 'aws', text: 'Scripted' },
])('a refusal with $code is of the kind $kind', async ({ code, kind, text }) => {
  server.aws.script('GetMetricData', { error: { code } });
  const { error, series } = await read();
  expect(error).toMatchObject({ kind, code, message: expect.stringContaining(text) });
  expect(series).toEqual({});
});

test('a table on another endpoint has no metrics, and nobody is asked', async () => {
  // The count is taken before the request, since earlier tests have left calls on the shared
  // server.
  const calls = server.aws.callsOf('GetMetricData').length;
  const { profile } = orders.table;
  profile.endpointUrl = server.aws.url;
  const { error, series } = await read();
  // Removed before the assertions, so that a failing one does not leave the endpoint on the shared
  // profile.
  delete profile.endpointUrl;
  expect(error).toMatchObject({ kind: 'unsupported', code: 'LOCAL_ENDPOINT' });
  // Here the 16 series are still present, unlike after a refusal by the service, where the record
  // is empty.
  expect([Object.keys(series).length, server.aws.callsOf('GetMetricData').length]).toEqual([16, calls]);
});

test('without a network there are no metrics, which is no fault of AWS', async () => {
  const elsewhere = 'http://127.0.0.1:9';
  sendAwsRequestsTo(elsewhere);
  const { error } = await read();
  // Put back ahead of the assertion for the same reason: the address would otherwise stay changed.
  sendAwsRequestsTo(server.aws.url);
  expect(error).toMatchObject({ kind: 'unsupported', message: expect.stringContaining('(NetworkingError)') });
});
