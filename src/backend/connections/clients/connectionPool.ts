import { Agent as HttpAgent } from 'node:http';
import { Agent as HttpsAgent } from 'node:https';

/**
 * Up to 50 connections to one origin, unless the user set a limit. They are closed when they have had nothing to do for
 * 20 seconds, before the service does it: a write that meets a closed connection fails, since none is sent twice.
 */
export const POOL_SETTINGS = { keepAlive: true, maxSockets: 50, timeout: 20_000 };

const defaultAgent = new HttpsAgent(POOL_SETTINGS);

/** The connections that all AWS clients share. Local databases close theirs after as little as five seconds. */
export const connectionPool = {
  httpAgent: new HttpAgent({ ...POOL_SETTINGS, timeout: 4_000 }),
  httpsAgent: defaultAgent,
};

/** Makes all clients, existing ones too, connect through this agent; without one, through the default one. */
export function installSdkHttpsAgent(agent: HttpsAgent = defaultAgent): void {
  connectionPool.httpsAgent = agent;
}
