/*
 * Listens on the loopback address and answers each HTTP request either with a refusal or through
 * an MCP server and transport made for that request alone. `start` hands out an instance only once
 * its port is bound. A request passes `refuseRequest`, the method check, `readBody` and the JSON
 * parser in that order; what stops it on the way comes back as a `Refusal` that `handle` writes
 * out, while a thrown error becomes a 500.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StreamableHTTPServerTransport } from '@modelcontextprotocol/sdk/server/streamableHttp.js';
import { parseLosslessJson } from '../../../shared/values';
import { logger } from '../../logging/logger';
import { McpPortInUseError } from './McpPortInUseError';
import { MCP_HOST, mcpUrl } from './mcpEndpoint';
import { MAX_BODY_BYTES, readBody } from './readBody';
import { type Refusal, refuseRequest } from './refuseRequest';

export interface McpHttpServerOptions {
  /** 0 takes any free one. */
  port: number;
  token: string;
  /** Called for each request. */
  createMcpServer(): McpServer;
}

/** The door for agents: on this computer only, and only with the token. */
export class McpHttpServer {
  readonly #server: Server;

  private constructor(private readonly options: McpHttpServerOptions) {
    const timeouts = { keepAliveTimeout: 65_000, headersTimeout: 70_000, requestTimeout: 300_000 };
    this.#server = createServer(timeouts, (request, response) => void this.handle(request, response));
  }

  /** Fails with a `McpPortInUseError` when somebody else listens on the port. */
  static async start(options: McpHttpServerOptions): Promise<McpHttpServer> {
    const server = new McpHttpServer(options);
    try {
      server.#server.listen(options.port, MCP_HOST);
      // `once` rejects when the server emits 'error' first, so a failed bind reaches the catch
      // below.
      await once(server.#server, 'listening');
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') throw new McpPortInUseError(options.port);
      throw error;
    }
    logger.info(`[mcp] server listening on ${mcpUrl(server.port)}`);
    return server;
  }

  get port(): number {
    // Asked of the socket, because with port 0 the system picks the number. `address()` gives null
    // unless the server listens.
    return (this.#server.address() as AddressInfo).port;
  }

  async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      // A refusal by the first check skips `#serve`, so the body is not read. `#serve` gives
      // undefined when the transport has answered by itself.
      const refusal = refuseRequest(request, this.options.token) ?? (await this.#serve(request, response));
      if (refusal) answer(response, refusal);
    } catch (error) {
      logger.error('[mcp] request handling failed', error);
      // Once headers are out the status cannot change, so the response can only be ended.
      if (response.headersSent) response.end();
      else answer(response, protocolError(500, -32603, 'Internal server error'));
    }
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<Refusal | undefined> {
    if (request.method !== 'POST') {
      // No events come between requests. Clients that ask for them would hold a connection open for nothing.
      return { ...protocolError(405, -32000, 'Method not allowed'), headers: { Allow: 'POST' } };
    }
    const body = await readBody(request);
    if (body === undefined) {
      const error = `Request body exceeds ${MAX_BODY_BYTES} bytes`;
      // The rest of the body is still unread, so this connection cannot carry another request.
      return { status: 413, body: { error }, headers: { Connection: 'close' } };
    }
    let message: unknown;
    try {
      // Items may hold numbers that a double would change.
      message = body === '' ? undefined : parseLosslessJson(body);
    } catch {
      return protocolError(400, -32700, 'Parse error: invalid JSON');
    }
    // Without a generator of session ids the transport is stateless, which fits an instance that
    // serves one request.
    const transport = new StreamableHTTPServerTransport({ enableJsonResponse: true });
    const server = this.options.createMcpServer();
    // Registered before the answer begins, so the server is also released when the client breaks
    // off early.
    response.once('close', () => {
      server.close().catch(error => logger.warn('[mcp] closing a request failed', error));
    });
    // The package's own types disagree on members that may be undefined.
    await server.connect(transport as Parameters<McpServer['connect']>[0]);
    // `readBody` has used up the stream, so the parsed message must be handed over.
    await transport.handleRequest(request, response, message);
    return undefined;
  }

  /** Also ends the requests that are being answered. */
  async close(): Promise<void> {
    const closed = once(this.#server, 'close');
    this.#server.close();
    // `close()` alone waits for requests in progress, which would hold back the 'close' event
    // awaited below.
    this.#server.closeAllConnections();
    await closed;
  }
}

function protocolError(status: number, code: number, message: string): Refusal {
  return { status, body: { jsonrpc: '2.0', error: { code, message }, id: null } };
}

function answer(response: ServerResponse, { status, body, headers }: Refusal): void {
  response.writeHead(status, { 'Content-Type': 'application/json', ...headers }).end(JSON.stringify(body));
}
