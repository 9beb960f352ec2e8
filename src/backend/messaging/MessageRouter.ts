import { MAX_REQUESTS } from '../../shared/protocol/browserMode';
import { type ChannelTarget, ChannelTargets } from '../../shared/protocol/ChannelTargets';
import type { MessageEvent, SendFunction } from '../../shared/protocol/messaging';
import type { TransportMessage } from '../../shared/protocol/transport';
import { logger } from '../logging/logger';

type TransportRequest = Extract<TransportMessage, { kind: 'send' | 'invoke' }>;

/** Turns what arrived into the arguments that the backend works with, such as real paths for session files. */
export type ArgumentDecoder = (channel: string, args: unknown[]) => Promise<unknown[]>;

/** The channel registry of a browser session, whose requests arrive as transport messages. */
export class MessageRouter extends ChannelTargets {
  #lastId = 0;
  #inFlight = 0;

  /**
   * Calls the listeners or the handler that a request is for, and answers with the last one's result.
   * Ids must grow from request to request; one that fails has used up its id.
   */
  async dispatch(request: unknown, send: SendFunction, decode?: ArgumentDecoder): Promise<unknown> {
    if (!isRequest(request) || request.id <= this.#lastId) throw new Error('Invalid or repeated request');
    this.#lastId = request.id;
    const targets = this.#targetsOf(request);
    if (targets.length === 0) {
      logger.error('A message of the page reached nobody', { channel: request.channel });
      throw new Error(`Unsupported browser operation: ${request.channel}`);
    }
    if (this.#inFlight >= MAX_REQUESTS) {
      throw new Error('Too many requests are running. Wait for an operation to finish.');
    }
    this.#inFlight += 1;
    try {
      const [payload] = decode ? await decode(request.channel, request.args) : request.args;
      return await callInTurn(targets, { sender: { send } }, payload);
    } finally {
      this.#inFlight -= 1;
    }
  }

  #targetsOf({ kind, channel }: TransportRequest): ChannelTarget[] {
    if (kind === 'send') return this.listenersOf(channel);
    const handler = this.handlerOf(channel);
    return handler ? [handler] : [];
  }
}

async function callInTurn(targets: ChannelTarget[], event: MessageEvent, payload: unknown): Promise<unknown> {
  let result: unknown;
  for (const target of targets) result = await target(event, payload as never);
  return result;
}

function isRequest(value: unknown): value is TransportRequest {
  if (typeof value !== 'object' || value === null) return false;
  const { id, kind, channel, args } = value as Partial<Record<keyof TransportRequest, unknown>>;
  return (
    Number.isSafeInteger(id) &&
    (kind === 'send' || kind === 'invoke') &&
    typeof channel === 'string' &&
    Array.isArray(args) &&
    args.length <= 1
  );
}
