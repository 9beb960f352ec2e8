/*
 * Turns messages from the page about regions into calls of a region loader or into changes of
 * stored settings. Each factory returns a listener that takes what it can use from the received
 * message, then waits for the work to end. When that work rejects, the error goes to the log and
 * the listener still resolves, so the sender learns nothing of it from here.
 */
import type { ExcludedRegionsChange } from '../../../shared/protocol/connections';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { checkPayload } from '../../../shared/protocol/payloadShape';
import { changeExcluded } from '../../../shared/text/awsRegions';
import { logger } from '../../logging/logger';
import { membersOf, textOf } from '../foreignData';
import { settingsStore } from '../settings/settingsStore';
import { saveOpenedRegions } from './openedRegions';

/** Lists the tables of a region and sends the result. */
export interface RegionLoader {
  /**
   * The handler below ignores what this resolves with and logs a rejection.
   */
  loadRegion(profileName: string, region: string, options: { force: boolean }): Promise<unknown>;
}

export function handleRegionTablesRequest(store: RegionLoader): Listener<'REGION_TABLES_REQUEST'> {
  return async (_event, payload: unknown) => {
    const { profileName, region, force } = membersOf(payload);
    const names = [textOf(profileName), textOf(region)] as const;
    // Both names are needed: `{ profileName: 'a' }` or a missing payload ends here, without a call
    // or a log entry.
    if (!names[0] || !names[1]) return;
    try {
      await store.loadRegion(names[0], names[1], { force: Boolean(force) });
    } catch (error) {
      logger.error('Region request failed', ...names, error);
    }
  };
}

export function handleOpenedRegionsChanged(_send: SendFunction): Listener<'OPENED_REGIONS_CHANGED'> {
  return async (_event, payload: unknown) => {
    const { profileKey, regions } = membersOf(payload);
    const key = textOf(profileKey);
    // The regions go on unchecked, because `saveOpenedRegions` filters them itself. An empty list
    // matters too: it deletes the profile's entry.
    if (key) await logFailure('Failed to persist opened regions', saveOpenedRegions(key, regions));
  };
}

export function handleSetLazyRegionLoading(_send: SendFunction): Listener<'SET_LAZY_REGION_LOADING'> {
  return async (_event, isLazy) => {
    logger.info('LazyRegionLoading', isLazy);
    // Only an exact `false` turns lazy loading off; `undefined`, for example, is stored as `true`.
    const stored = settingsStore.setItem('lazyRegionLoading', isLazy !== false);
    await logFailure('Failed to persist the lazy region loading setting', stored);
  };
}

export function handleChangeExcludedRegions(_send: SendFunction): Listener<'CHANGE_EXCLUDED_REGIONS'> {
  return async (_event, received) => {
    const { payload: change } = checkPayload<ExcludedRegionsChange>(received, { added: 'texts', removed: 'texts' });
    logger.info('ExcludedRegions', change);
    // The change is applied to the stored list, not to the one the page knows, so a page with an
    // old list does not undo what another has excluded.
    const stored = settingsStore.updateItem('excludedRegions', regions => changeExcluded(regions, change));
    await logFailure('Failed to persist excluded regions', stored);
  };
}

/**
 * The work is already running when it is passed in.
 */
async function logFailure(text: string, work: Promise<void>): Promise<void> {
  await work.catch(error => logger.error(text, error));
}
