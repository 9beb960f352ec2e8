import type {
  DynamoDBClient,
  DynamoDBClientResolvedConfig,
  ServiceInputTypes,
  ServiceOutputTypes,
} from '@aws-sdk/client-dynamodb';
import type { Command } from '@smithy/core/client';
import { HttpResponse } from '@smithy/core/protocols';
import { streamCollector } from '@smithy/node-http-handler';
import { toNetworkFailure } from '../connections/clients/awsFailure';

/**
 * Sends a command and gives its answer as the service wrote it, with binary values as base64 text. The SDK loses every
 * attribute named "__proto__" when it reads an answer, and when it reads the items that come with a failure.
 */
export async function sendForItems<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  sdk: DynamoDBClient,
  command: Command<Input, Output, DynamoDBClientResolvedConfig, ServiceInputTypes, ServiceOutputTypes>,
  options: { abortSignal?: AbortSignal } = {},
): Promise<Omit<Output, '$metadata'>> {
  let answer = '';
  command.middlewareStack.add(
    next => async request => {
      const { response } = await next(request);
      if (!HttpResponse.isInstance(response)) throw new TypeError('Expected an answer over HTTP.');
      const body = await streamCollector(response.body).catch(error => {
        throw toNetworkFailure(error);
      });
      answer = Buffer.from(body).toString();
      // What went well is not read a second time.
      response.body = response.statusCode < 300 ? new Uint8Array() : body;
      return { response };
    },
    { step: 'deserialize', priority: 'low' },
  );
  try {
    await sdk.send(command, options);
  } catch (failure) {
    throw withWholeItems(failure, answer);
  }
  return JSON.parse(answer);
}

function withWholeItems(failure: unknown, answer: string): unknown {
  const members = failure as { Item?: object; CancellationReasons?: object[] };
  if (!members.Item && !members.CancellationReasons) return failure;
  const { Item, CancellationReasons } = JSON.parse(answer);
  return Object.assign(members, Item && { Item }, CancellationReasons && { CancellationReasons });
}
