/*
 * Posts an object as JSON over HTTP or HTTPS and hands back the status with the parsed body. An
 * error status resolves like any other, so callers have to look at `status`; the promise rejects
 * when the connection or the reading fails.
 */
import { request as sendHttp } from 'node:http';
import { request as sendHttps } from 'node:https';
import { text } from 'node:stream/consumers';
import { connectionPool } from '../../connections/clients/connectionPool';
import { parseJson } from '../../connections/foreignData';

export interface JsonRequest {
  headers?: Record<string, string>;
  body: object;
  timeoutMs: number;
}

export interface JsonAnswer {
  status: number;
  /** Undefined when it is no JSON. */
  body: unknown;
}

/** Sends JSON the way that all requests of the program go: through the user's proxy, with the user's certificates. */
export async function postJson(address: URL, { headers, body, timeoutMs }: JsonRequest): Promise<JsonAnswer> {
  const isSecure = address.protocol === 'https:';
  const { httpsAgent, httpAgent } = connectionPool;
  const content = JSON.stringify(body);
  // The length counts bytes, not characters: "é" is one character but two bytes in UTF-8. The
  // caller's headers come last and so win over the two set here.
  const options = {
    method: 'POST',
    agent: isSecure ? httpsAgent : httpAgent,
    headers: { 'Content-Type': 'application/json', 'Content-Length': Buffer.byteLength(content), ...headers },
    signal: AbortSignal.timeout(timeoutMs),
  };
  return new Promise((resolve, reject) => {
    const request = (isSecure ? sendHttps : sendHttp)(address, options, response => {
      // `reject` as second argument catches a body that breaks off; the listener below covers the
      // request itself.
      text(response).then(answer => resolve({ status: response.statusCode ?? 0, body: parseJson(answer) }), reject);
    });
    request.on('error', reject);
    request.end(content);
  });
}
