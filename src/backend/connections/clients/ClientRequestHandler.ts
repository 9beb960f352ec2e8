import type { HttpHandler, HttpHandlerOptions, HttpRequest, HttpResponse } from '@smithy/core/protocols';
import { NodeHttpHandler } from '@smithy/node-http-handler';
import { isRawError, toNetworkFailure } from './awsFailure';
import { toStandIn } from './awsStandIn';
import { connectionPool } from './connectionPool';

export interface ClientRequestHandlerOptions {
  connectTimeoutMs: number;
  /** Longest silence on a connection. */
  timeoutMs: number;
  /** Whether the client talks to AWS, and not to an endpoint of the user's own. */
  isAws: boolean;
}

/** Sends the requests of one client, each over the connection pool that is installed by then. */
export class ClientRequestHandler implements HttpHandler {
  readonly metadata = { handlerProtocol: 'http/1.1' };
  readonly #options: ClientRequestHandlerOptions;
  #sender: { agent: object; handler: NodeHttpHandler } | undefined;

  constructor(options: ClientRequestHandlerOptions) {
    this.#options = options;
  }

  async handle(request: HttpRequest, options?: HttpHandlerOptions): Promise<{ response: HttpResponse }> {
    try {
      return await this.#currentHandler().handle(this.#options.isAws ? toStandIn(request) : request, options);
    } catch (error) {
      throw isRawError(error) && error.name !== 'AbortError' ? toNetworkFailure(error, request.hostname) : error;
    }
  }

  #currentHandler(): NodeHttpHandler {
    const { httpsAgent } = connectionPool;
    if (this.#sender?.agent !== httpsAgent) {
      const { connectTimeoutMs, timeoutMs: socketTimeout } = this.#options;
      // The SDK also counts the wait for a connection that other requests are using, when the user allows only a few.
      const connectionTimeout = connectTimeoutMs * Math.max(1, 10 / httpsAgent.maxSockets);
      const handler = new NodeHttpHandler({ ...connectionPool, connectionTimeout, socketTimeout });
      this.#sender = { agent: httpsAgent, handler };
    }
    return this.#sender.handler;
  }

  // Through these the SDK lets a client change its connections. They are not one client's own.
  updateHttpClientConfig(): void {}
  httpHandlerConfigs(): object {
    return {};
  }
}
