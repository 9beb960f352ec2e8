import { text } from 'node:stream/consumers';
import type {
  DynamoDBClient,
  DynamoDBClientResolvedConfig,
  ServiceInputTypes,
  ServiceOutputTypes,
} from '@aws-sdk/client-dynamodb';
import type { Command } from '@smithy/core/client';
import type { HttpRequest, HttpResponse } from '@smithy/core/protocols';
import { isRecord } from '../../../shared/values/isRecord';
import { toNetworkFailure } from '../clients/awsFailure';
import { parseJson } from '../foreignData';
import { type Answer, checkedAnswer, unreadableAnswer } from './answers';

type DynamoDBCommand<Input extends ServiceInputTypes, Output extends ServiceOutputTypes> = Command<
  Input,
  Output,
  DynamoDBClientResolvedConfig,
  ServiceInputTypes,
  ServiceOutputTypes
>;
type Send = (command: { input: ServiceInputTypes }) => Promise<unknown>;

/** By the inputs of their commands. */
const answers = new WeakMap<object, Answer>();

/** By the kinds of the commands. To build one for each request would take a sixth of its time. */
const sendersOf = new WeakMap<DynamoDBClient, Map<unknown, Send>>();

/**
 * Sends a command and gives its answer as the service wrote it, with binary values as base64 text. The SDK loses every
 * attribute named "__proto__" when it reads an answer, and when it reads the items that come with a failure.
 */
export async function sendForItems<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  sdk: DynamoDBClient,
  command: DynamoDBCommand<Input, Output>,
  signal?: AbortSignal,
): Promise<Omit<Output, '$metadata'>> {
  const send = signal ? createSender(sdk, command, signal) : findSender(sdk, command);
  try {
    await send(command);
    return checkedAnswer(takeAnswer(command.input)) as Output;
  } catch (failure) {
    const { Item, CancellationReasons } = takeAnswer(command.input) ?? {};
    throw Object.assign(failure as Error, Item && { Item }, CancellationReasons && { CancellationReasons });
  }
}

/** Kept any longer, the pages of a scan would fill the memory until it is cleaned up as a whole. */
function takeAnswer(input: object): Answer | undefined {
  const answer = answers.get(input);
  answers.delete(input);
  return answer;
}

/** As the SDK does with its setting `cacheMiddleware`, which would keep the items of the answers from us. */
function findSender<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  sdk: DynamoDBClient,
  command: DynamoDBCommand<Input, Output>,
): Send {
  const senders = sendersOf.get(sdk) ?? new Map<unknown, Send>();
  sendersOf.set(sdk, senders);
  const send = senders.get(command.constructor) ?? createSender(sdk, command);
  senders.set(command.constructor, send);
  return send;
}

function createSender<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  sdk: DynamoDBClient,
  command: DynamoDBCommand<Input, Output>,
  signal?: AbortSignal,
): Send {
  command.middlewareStack.add(
    next => async sent => {
      const { response } = (await next(sent)) as { response: HttpResponse };
      const body = await text(response.body.setEncoding('utf8')).catch(error => {
        throw toNetworkFailure(error, (sent.request as HttpRequest).hostname);
      });
      const answer = parseAnswer(body);
      if (answer) answers.set(sent.input, answer);
      const isSuccess = response.statusCode < 300;
      if (isSuccess && !answer) throw unreadableAnswer();
      // The SDK only reads what went wrong.
      response.body = Buffer.from(isSuccess ? '' : body);
      return { response };
    },
    { step: 'deserialize', priority: 'low' },
  );
  return command.resolveMiddleware(sdk.middlewareStack, sdk.config, signal && { abortSignal: signal }) as Send;
}

function parseAnswer(body: string): Answer | undefined {
  const answer = parseJson(body);
  return isRecord(answer) ? answer : undefined;
}
