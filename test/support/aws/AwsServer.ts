/*
 * A request passes through `#serve`, `#reply`, `#answer` and `#result`: it is read into a call,
 * recorded, matched with a script, delayed, answered and encoded. An `AwsError` thrown on the way
 * becomes the service's own error form, and any other failure a 500. In place of a reply,
 * `undefined` leaves the caller hanging and `'cut'` breaks the connection. The port is known only
 * once `listen` has resolved.
 */
import { randomUUID } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { AwsError } from './AwsError';
import { type AwsCall, type AwsService, type Members, readCall } from './awsCall';
import { encodeError, encodeResult, type HttpReply } from './awsReply';
import { type Answer, Scripts } from './Scripts';

/** Speaks the wire forms of AWS on a port of this machine: records calls, plays scripted answers, asks `work` for the rest. */
export class AwsServer {
  readonly calls: AwsCall[] = [];
  readonly scripts = new Scripts();
  readonly #server = createServer((request, response) => void this.#serve(request, response));
  readonly #life = new AbortController();

  constructor(
    private readonly work: (call: AwsCall) => Promise<Members>,
    private readonly delayMs = 0,
  ) {}

  get port(): number {
    return (this.#server.address() as AddressInfo).port;
  }

  get url(): string {
    return `http://127.0.0.1:${this.port}`;
  }

  async listen(port = 0): Promise<void> {
    await new Promise<void>((resolve, reject) => {
      this.#server.once('error', reject).listen(port, '127.0.0.1', resolve);
    });
  }

  async close(): Promise<void> {
    // The order matters: the abort wakes delayed calls, `close` refuses new connections, and
    // cutting the open ones lets it finish. Awaiting `closed` any earlier could last for ever, as
    // hanging calls never end by themselves.
    this.#life.abort();
    const closed = new Promise(resolve => this.#server.close(resolve));
    this.#server.closeAllConnections();
    await closed;
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      const reply = await this.#reply(request);
      if (!reply) return;
      if (reply === 'cut') return void response.destroy();
      response.writeHead(reply.status ?? 200, { 'x-amzn-requestid': randomUUID(), ...reply.headers }).end(reply.body);
    } catch {
      // Only a caller that went away, or the end of this server, leads here.
      response.destroy();
    }
  }

  /** Nothing when the caller shall wait for ever. */
  async #reply(request: IncomingMessage): Promise<HttpReply | 'cut' | undefined> {
    const body = Buffer.concat(await request.toArray());
    // Stands in until the call is read, so a request that cannot be read is refused in the JSON
    // form.
    let service: AwsService = 'dynamodb';
    try {
      const call = readCall(request, body);
      service = call.service;
      // Recorded before it is answered, so calls that are delayed, cut or refused are found in
      // `calls` too.
      this.calls.push(call);
      return await this.#answer(call, this.scripts.take(call));
    } catch (failure) {
      // After `close` the failure is thrown on to `#serve`, which drops the connection instead of
      // reporting a 500.
      this.#life.signal.throwIfAborted();
      return encodeError(service, failure instanceof AwsError ? failure : internalFailure(failure));
    }
  }

  async #answer(call: AwsCall, answer: Answer = {}): Promise<HttpReply | 'cut' | undefined> {
    const delayMs = this.delayMs + (answer.delayMs ?? 0);
    if (delayMs > 0) await wait(delayMs, undefined, { signal: this.#life.signal });
    if (answer.hang === 'before') return undefined;
    if (answer.cut === 'before') return 'cut';
    // The work comes before the checks for "after", so its effect remains though the caller gets
    // no answer. A `raw` answer skips the work.
    const reply = answer.raw ?? encodeResult(call.service, call.operation, await this.#result(call, answer));
    if (answer.cut) return 'cut';
    return answer.hang === 'after' ? undefined : { ...reply, headers: { ...reply.headers, ...answer.headers } };
  }

  async #result(call: AwsCall, { error, reply }: Answer): Promise<Members> {
    if (error) {
      const { code, message = `Scripted ${code}`, ...details } = error;
      throw new AwsError(code, message, details);
    }
    // A scripted error wins over a scripted reply, and `work` is asked only when there is neither.
    if (typeof reply === 'function') return reply(call);
    return reply ?? this.work(call);
  }
}

/** A fault of the fake itself, told to the test by way of its client. */
function internalFailure(failure: unknown): AwsError {
  const message = failure instanceof Error ? (failure.stack ?? failure.message) : String(failure);
  return new AwsError('InternalFailure', message, { status: 500 });
}
