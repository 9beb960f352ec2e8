import { fork } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { itemToAttributeValues } from '../src/shared/values';
import { customer } from './customer';

/*
 * DynamoDB as fast as it can be, for benchmarks. It runs in a process of its own, or its work would count as ours:
 *
 *   if (process.send) serve(…);
 *   else await measure();      // which calls startServer
 */

/** As much as fits into the 1 MB that DynamoDB reads at a time. */
export const ITEMS_PER_PAGE = 1_000;

/** Answers an operation of DynamoDB; what has no answer is refused. Every answer should be ready to be sent. */
export type AnswerOperation = (operation: string, body: Buffer) => Buffer | string | undefined;

export function serve(answerOperation: AnswerOperation): void {
  const server = createServer(async (request, response) => {
    const body = Buffer.concat(await request.toArray());
    const answer = answerOperation(String(request.headers['x-amz-target']).split('.')[1] ?? '', body);
    response.writeHead(answer ? 200 : 400, { 'content-type': 'application/x-amz-json-1.0' }).end(answer ?? '{}');
  });
  server.listen(0, '127.0.0.1', () => {
    process.send?.(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  });
}

/** Starts the benchmark once more, as its server. */
export async function startServer(): Promise<{ endpoint: string; stop(): void }> {
  const server = fork(process.argv[1]!, { execArgv: [] });
  const [endpoint] = await once(server, 'message');
  return { endpoint: String(endpoint), stop: () => server.kill() };
}

/** Answers the scans of a table with so many customers. */
export function scanOfCustomers(itemCount: number): (body: Buffer) => Buffer | undefined {
  const pages = Array.from({ length: itemCount / ITEMS_PER_PAGE }, (_, page) => {
    const start = page * ITEMS_PER_PAGE;
    const Items = Array.from({ length: ITEMS_PER_PAGE }, (_, index) => itemToAttributeValues(customer(start + index)));
    const isLast = start + ITEMS_PER_PAGE >= itemCount;
    const next = !isLast && { LastEvaluatedKey: { pk: { S: String(page + 1) }, sk: { S: '' } } };
    return Buffer.from(JSON.stringify({ Items, Count: Items.length, ScannedCount: Items.length, ...next }));
  });
  return body => pages[Number(JSON.parse(body.toString()).ExclusiveStartKey?.pk.S ?? 0)];
}

/** The keys of the table. */
export const customerKeys = {
  KeySchema: [
    { AttributeName: 'pk', KeyType: 'HASH' },
    { AttributeName: 'sk', KeyType: 'RANGE' },
  ],
  AttributeDefinitions: [
    { AttributeName: 'pk', AttributeType: 'S' },
    { AttributeName: 'sk', AttributeType: 'S' },
  ],
};
