/*
 * Answers a page's request to test endpoints: the payload is read as unknown data, entries that
 * are not strings are dropped, and one message carries all results.
 */
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { membersOf, textOf } from '../foreignData';
import { testEndpoints } from './testEndpoints';

export function handleTestLocalDynamodbConnection(send: SendFunction): Listener<'TEST_LOCAL_DYNAMODB_CONNECTION'> {
  return async (_event, payload: unknown) => {
    const { requestId, endpoints, region, overrideAccessKey } = membersOf(payload);
    const results = await testEndpoints({
      explicitEndpoints: Array.isArray(endpoints) ? endpoints.filter(endpoint => typeof endpoint === 'string') : [],
      region: textOf(region),
      overrideAccessKey: textOf(overrideAccessKey),
    });
    // An answer goes out even without a readable requestId, which is then empty.
    send('TEST_LOCAL_DYNAMODB_CONNECTION_RESULT', { requestId: textOf(requestId) ?? '', results });
  };
}
