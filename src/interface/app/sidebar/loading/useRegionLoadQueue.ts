/*
 * Passes region keys to a queue whose sends become store actions, and watches the store to learn
 * when each load has ended. The queue is made in an effect and kept in a ref, so keys handed over
 * before that effect has run are dropped.
 */
import { useContext, useEffect, useRef } from 'react';
import { createRegionLoadQueue, type ProfileRecord, type RegionLoadQueue, TabsContext } from '../../../state/tabs';
import { parseRegionKey, type RegionKey } from './regionLoad';

/** Loads regions a few at a time. What waits is forgotten when the owner changes and when the component goes away. */
export function useRegionLoadQueue(owner = ''): (regions: readonly RegionKey[]) => void {
  const { getState, dispatch, subscribe } = useContext(TabsContext.storeContext);
  const queue = useRef<RegionLoadQueue>(null);

  useEffect(() => {
    const sender = {
      send: (_channel: string, { region: key }: { region: RegionKey }) =>
        dispatch({ type: 'REGION_TABLES_REQUESTED', ...parseRegionKey(key), force: false }),
    };
    const onTimeout = (key: RegionKey) => dispatch({ type: 'REGION_TABLES_TIMED_OUT', ...parseRegionKey(key) });
    const created = createRegionLoadQueue(sender, owner, { onTimeout });
    queue.current = created;
    const unsubscribe = subscribe(() => {
      // A dispatch brings no answer back, so a key is settled once the store shows its region
      // neither pending nor loading.
      for (const key of created.inFlight) if (!isUnderWay(getState().profiles, key)) created.settle(key);
    });
    return () => {
      unsubscribe();
      created.dispose();
    };
  }, [owner, getState, dispatch, subscribe]);

  return regions => queue.current?.enqueue(regions);
}

function isUnderWay(profiles: readonly ProfileRecord[], key: RegionKey): boolean {
  const { profileName, region } = parseRegionKey(key);
  // A profile or region that is gone counts as finished, so its key is settled too.
  const regions = profiles.find(({ name }) => name === profileName)?.regions;
  return Boolean(regions?.some(({ name, pending, loading }) => name === region && (pending || loading)));
}
