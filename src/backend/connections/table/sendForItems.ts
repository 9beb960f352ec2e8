import { text } from 'node:stream/consumers';
import type {
  DynamoDBClient,
  DynamoDBClientResolvedConfig,
  ServiceInputTypes,
  ServiceOutputTypes,
} from '@aws-sdk/client-dynamodb';
import type { Command } from '@smithy/core/client';
import type { HttpRequest, HttpResponse } from '@smithy/core/protocols';
import { toNetworkFailure } from '../clients/awsFailure';
import { ExplainedError } from '../errors/ExplainedError';

/** The members of any answer that hold items; the first and the last those of a failed write. */
interface Answer {
  Item?: object;
  Items?: unknown;
  CancellationReasons?: object[];
}

/**
 * Sends a command and gives its answer as the service wrote it, with binary values as base64 text. The SDK loses every
 * attribute named "__proto__" when it reads an answer, and when it reads the items that come with a failure.
 */
export async function sendForItems<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  sdk: DynamoDBClient,
  command: Command<Input, Output, DynamoDBClientResolvedConfig, ServiceInputTypes, ServiceOutputTypes>,
  signal?: AbortSignal,
): Promise<Omit<Output, '$metadata'>> {
  let answer: Answer | undefined;
  command.middlewareStack.add(
    next => async sent => {
      const { response } = (await next(sent)) as { response: HttpResponse };
      const body = await text(response.body.setEncoding('utf8')).catch(error => {
        throw toNetworkFailure(error, (sent.request as HttpRequest).hostname);
      });
      answer = parseAnswer(body);
      // The SDK only reads what went wrong.
      response.body = Buffer.from(answer && response.statusCode < 300 ? '' : body);
      return { response };
    },
    { step: 'deserialize', priority: 'low' },
  );
  try {
    await sdk.send(command, signal && { abortSignal: signal });
  } catch (failure) {
    const { Item, CancellationReasons } = answer ?? {};
    throw Object.assign(failure as Error, Item && { Item }, CancellationReasons && { CancellationReasons });
  }
  if (!Array.isArray(answer?.Items ?? [])) {
    throw new ExplainedError('The database answered with something else than a list of items.');
  }
  return (answer ?? {}) as Output;
}

function parseAnswer(body: string): Answer | undefined {
  try {
    return JSON.parse(body);
  } catch {
    // The SDK says what is wrong with it.
    return undefined;
  }
}
