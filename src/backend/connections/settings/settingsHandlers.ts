import type { Sends } from '../../../shared/protocol/channels';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { logger } from '../../logging/logger';
import { isTruthySetting } from './isTruthySetting';
import { settingsStore } from './settingsStore';

/*
 * The page tells every change of a setting that the backend needs. It is only stored here:
 * whoever uses the setting reads it at the next load of the profiles. Nothing is answered.
 */

type HandlerFactory<Channel extends keyof Sends> = (send: SendFunction) => Listener<Channel>;

export const handleChangeCaPaths: HandlerFactory<'CHANGE_CA_PATHS'> = () => (_event, paths) =>
  store('customHttpsCAPaths', paths, 'Failed to persist custom CA paths');

export const handleSetProxy: HandlerFactory<'SET_PROXY'> = () => (_event, proxy) =>
  store('proxy', proxy, 'Failed to persist proxy setting');

export const handleMaxSockets: HandlerFactory<'MAX_SOCKETS'> = () => (_event, limit) =>
  store('maxSockets', limit, 'Failed to persist maxSockets setting');

export const handleDisableCrashAnalytics: HandlerFactory<'DISABLE_CRASH_ANALYTICS'> = () => (_event, disable) =>
  store('disableCrashAnalytics', isTruthySetting(disable), 'Failed to persist crash analytics preference');

/** The channel says the opposite of its name: true allows connections whose certificate is not trusted. */
export const handleRejectUnauthorizedHttpsConnections: HandlerFactory<'REJECT_UNAUTHORIZED_HTTPS_CONNECTIONS'> =
  () => (_event, payload) => {
    const allow = isTruthySetting(payload);
    logger.info('allowUnauthorizedHttpsConnections', { allow });
    return store('allowUnauthorizedHttpsConnections', allow, 'Failed to persist allowUnauthorizedHttpsConnections');
  };

export const handleSetCustomConfigAndCredentialsPaths: HandlerFactory<'SET_CUSTOM_CONFIG_AND_CREDENTIALS_PATHS'> =
  () => async (_event, paths: unknown) => {
    if (typeof paths !== 'object' || paths === null) return;
    for (const key of ['sharedCredentialsFile', 'configFile'] as const) {
      if (key in paths) await storePath(key, Reflect.get(paths, key));
    }
  };

async function storePath(key: string, value: unknown): Promise<void> {
  const path = typeof value === 'string' ? value.trim() : '';
  const isStored = await store(key, path || undefined, `Failed to persist ${key}`);
  if (isStored) logger.info('changeConfigAndCredentialsPaths', { [key]: path ? 'updated' : 'cleared' });
}

/** Stores a value, or removes the key when there is none. A failure is logged and leaves the old value. */
async function store(key: string, value: unknown, failureText: string): Promise<boolean> {
  try {
    await (value === undefined ? settingsStore.removeItem(key) : settingsStore.setItem(key, value));
    return true;
  } catch (error) {
    logger.error(failureText, error);
    return false;
  }
}
