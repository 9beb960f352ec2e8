import type { HttpHandler, HttpHandlerOptions, HttpRequest, HttpResponse } from '@smithy/core/protocols';
import { NodeHttpHandler } from '@smithy/node-http-handler';
import { isRawError, toNetworkFailure, webPageFailure } from './awsFailure';
import { toStandIn } from './awsStandIn';
import { connectionPool } from './connectionPool';
import { toHttpProxy } from './httpProxy';

export interface ClientRequestHandlerOptions {
  connectTimeoutMs: number;
  /** Longest silence on a connection. A long request gets more. */
  timeoutMs: number;
  /** Whether the client talks to AWS, and not to an endpoint of the user's own. */
  isAws: boolean;
}

/** A line on which an item of 390 KB takes 40 seconds. The connection is silent while it goes out. */
const SLOW_BYTES_PER_SECOND = 10_000;
const UPLOAD_STEP_SECONDS = 5;
const MAX_UPLOAD_SECONDS = 120;

/** Sends the requests of one client, each over the connection pool that is installed by then. */
export class ClientRequestHandler implements HttpHandler {
  readonly metadata = { handlerProtocol: 'http/1.1' };
  readonly #options: ClientRequestHandlerOptions;
  #agent: object | undefined;
  /** By the longest silence in milliseconds. */
  readonly #senders = new Map<number, NodeHttpHandler>();

  constructor(options: ClientRequestHandlerOptions) {
    this.#options = options;
  }

  async handle(request: HttpRequest, options?: HttpHandlerOptions): Promise<{ response: HttpResponse }> {
    const { response } = await this.#send(request, options);
    // No service that the program uses ever says anything in this form.
    if (!/^text\/html\b/i.test(response.headers['content-type'] ?? '')) return { response };
    response.body?.resume?.();
    throw webPageFailure(request.hostname, response.statusCode);
  }

  async #send(request: HttpRequest, options?: HttpHandlerOptions): Promise<{ response: HttpResponse }> {
    try {
      return await this.#senderFor(request).handle(
        this.#options.isAws ? toStandIn(request) : toHttpProxy(request),
        options,
      );
    } catch (error) {
      throw isRawError(error) && error.name !== 'AbortError' ? toNetworkFailure(error, request.hostname) : error;
    }
  }

  #senderFor(request: HttpRequest): NodeHttpHandler {
    const { httpsAgent } = connectionPool;
    if (this.#agent !== httpsAgent) this.#senders.clear();
    this.#agent = httpsAgent;
    const { connectTimeoutMs, timeoutMs } = this.#options;
    const socketTimeout = timeoutMs + uploadTime(request);
    const known = this.#senders.get(socketTimeout);
    if (known) return known;
    // The SDK also counts the wait for a connection that other requests are using, when the user allows only a few.
    const connectionTimeout = connectTimeoutMs * Math.max(1, 10 / httpsAgent.maxSockets);
    const sender = new NodeHttpHandler({ ...connectionPool, connectionTimeout, socketTimeout });
    this.#senders.set(socketTimeout, sender);
    return sender;
  }

  // Through these the SDK lets a client change its connections. They are not one client's own.
  updateHttpClientConfig(): void {}

  httpHandlerConfigs(): object {
    return {};
  }
}

/** How many milliseconds a slow line may take to send the request; in steps, so that few senders are needed. */
function uploadTime({ body }: HttpRequest): number {
  const seconds = Math.floor(Number(body?.length ?? 0) / SLOW_BYTES_PER_SECOND);
  return 1_000 * Math.min(MAX_UPLOAD_SECONDS, Math.ceil(seconds / UPLOAD_STEP_SECONDS) * UPLOAD_STEP_SECONDS);
}
