import { Agent } from 'node:https';
import { HttpsProxyAgent, type HttpsProxyAgentOptions } from 'hpagent';
import { ExplainedError } from '../errors/ExplainedError';
import type { EnvironmentProxies } from './environmentProxy';

export interface ProxyAgentOptions extends HttpsProxyAgentOptions {
  proxy: string;
  /** Whether the host is reached without the proxy; none is by default. */
  isExempt?: EnvironmentProxies['isExempt'] | undefined;
}

/** Connects through an HTTP or HTTPS proxy. What goes wrong on the way there names the proxy. */
export class ProxyAgent extends HttpsProxyAgent {
  readonly #isExempt: ProxyAgentOptions['isExempt'];

  constructor({ isExempt, ...options }: ProxyAgentOptions) {
    super(options);
    this.#isExempt = isExempt;
  }

  override createConnection(...[options, callback]: Parameters<Agent['createConnection']>) {
    if (this.#isExempt?.(options.host ?? '', Number(options.port))) {
      return Agent.prototype.createConnection.call(this, options, callback);
    }
    return super.createConnection(options, (error, stream) => {
      callback?.(error && new Error(`The proxy did not connect: ${error.message}`, { cause: error }), stream);
    });
  }
}

/** Refuses every connection: without the proxy that the user asked for, nothing may go out. */
class UnusableProxyAgent extends Agent {
  override createConnection(): never {
    throw new ExplainedError('The proxy setting is not an http:// or https:// address.');
  }
}

export function createProxyAgent(options: ProxyAgentOptions): Agent {
  return /^https?:\/\/./i.test(options.proxy) && URL.canParse(options.proxy)
    ? new ProxyAgent(options)
    : new UnusableProxyAgent();
}
