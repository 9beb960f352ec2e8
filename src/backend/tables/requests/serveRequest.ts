import type { Invokes, Sends } from '../../../shared/protocol/channels';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import { checkPayload, type PayloadShape } from '../../../shared/protocol/payloadShape';
import { logger } from '../../logging/logger';
import { describeFailure, describeRequest } from './describeForLog';

export type RequestChannel = keyof Sends | keyof Invokes;

export type RequestOn<C extends RequestChannel> = C extends keyof Invokes
  ? Invokes[C]['request']
  : C extends keyof Sends
    ? Sends[C]
    : never;

/** Runs work that can be cancelled, such as `RunningRequests`. */
export interface Cancellation<Request> {
  run<Result>(request: Request, work: (signal: AbortSignal) => Promise<Result>): Promise<Result>;
}

export interface Answers<Request, Echo, Failure> {
  /**
   * What every answer carries, such as the id of its request. The other functions get the request with these members,
   * so defaults are settled here. Of a payload that is refused, wrong members are empty.
   */
  echo(request: Request): Echo;
  /** What the user reads when a payload has another shape, where this channel says it in words of its own. */
  invalid?: string;
  /** What the answer to a failure carries besides. */
  fail(failure: unknown, request: Request & Echo, isCancelled: boolean): Failure | Promise<Failure>;
  /** Lets others cancel the request; the signal of `run` tells. */
  running?: Cancellation<Request & Echo> | undefined;
}

export interface RequestService<Request, Echo, Result, Failure> extends Answers<Request, Echo, Failure> {
  accepts: PayloadShape<Request>;
  /** Gives what the answer carries besides. */
  run(request: Request & Echo, signal: AbortSignal): Promise<Result>;
}

/**
 * Serves the requests on a channel: gives exactly one answer to each and never fails. It is a handler for a channel
 * with a reply; for the others, a listener sends the answer as an event.
 */
export function serveRequest<
  C extends RequestChannel,
  const Echo extends object,
  Result extends object,
  Failure extends object,
>(channel: C, service: RequestService<RequestOn<C>, Echo, Result, Failure>) {
  const { accepts, running = UNSTOPPABLE } = service;
  return async (_event: MessageEvent, received: RequestOn<C>): Promise<Echo & (Result | Failure)> => {
    const { payload, wrong } = checkPayload<RequestOn<C> & object>(received, accepts);
    const refusal = wrong.length > 0 ? invalidRequest(wrong, service.invalid) : undefined;
    const about = describeRequest(payload, accepts);
    logger.info(channel, about);
    let echo = {} as Echo;
    let signal: AbortSignal | undefined;
    try {
      echo = service.echo(payload);
      if (refusal) throw refusal;
      const request = { ...payload, ...echo };
      const result = await running.run(request, started => {
        signal = started;
        return service.run(request, started);
      });
      return { ...echo, ...result };
    } catch (thrown) {
      const failure = refusal ?? thrown;
      const isCancelled = signal?.aborted === true;
      logger[isCancelled ? 'info' : 'error'](`${channel} failed`, about, describeFailure(failure));
      return { ...echo, ...(await service.fail(failure, { ...payload, ...echo }, isCancelled)) };
    }
  };
}

const UNSTOPPABLE: Cancellation<unknown> = { run: (_request, work) => work(new AbortController().signal) };

function invalidRequest(
  wrong: readonly string[],
  message = `The request is not valid (${wrong.join(', ')}). Reload the window and try again.`,
): Error {
  return Object.assign(new Error(message), { name: 'InvalidRequestError', code: 'INVALID_REQUEST' });
}
