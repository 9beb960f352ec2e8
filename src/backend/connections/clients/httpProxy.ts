import { HttpRequest } from '@smithy/core/protocols';
import type { EnvironmentProxies } from './environmentProxy';

let proxies: EnvironmentProxies | undefined;

/** Sends requests to addresses with http:// through the proxy for them, until called without one. */
export function installHttpProxy(environmentProxies?: EnvironmentProxies): void {
  proxies = environmentProxies;
}

/** The request as the proxy wants it: with the whole address in the place of the path. */
export function toHttpProxy(request: HttpRequest): HttpRequest {
  const { protocol, hostname, port = 80, path } = request;
  if (!proxies?.http || protocol !== 'http:' || proxies.isExempt(hostname, port)) return request;
  const proxy = new URL(proxies.http);
  const user = [proxy.username, proxy.password].map(decodeURIComponent).join(':');
  return Object.assign(HttpRequest.clone(request), {
    hostname: proxy.hostname,
    port: Number(proxy.port || 80),
    path: `http://${hostname}:${port}${path}`,
    headers: {
      ...request.headers,
      ...(proxy.username && { 'proxy-authorization': `Basic ${Buffer.from(user).toString('base64')}` }),
    },
  });
}
