import { Agent as HttpAgent } from 'node:http';
import { Agent as HttpsAgent } from 'node:https';

/** How many connections to one origin stay open at a time, unless the user set a limit. */
export const POOL_SETTINGS = { keepAlive: true, maxSockets: 50 };

const defaultAgent = new HttpsAgent(POOL_SETTINGS);

/** The connections that all AWS clients share. */
export const connectionPool = { httpAgent: new HttpAgent(POOL_SETTINGS), httpsAgent: defaultAgent };

/** Makes all clients, existing ones too, connect through this agent; without one, through the default one. */
export function installSdkHttpsAgent(agent: HttpsAgent = defaultAgent): void {
  connectionPool.httpsAgent = agent;
}
