/*
 * Listens to the backend's messages about tables, regions and profiles, and turns most of them
 * into store actions. Errors of table requests are also searched for what they say about the
 * profile, such as an expired session. Notices about a profile are withdrawn as soon as a message
 * shows that it works. Fetched rows take a detour through a queue; the rest is handled on arrival.
 */
import { useContext, useState } from 'react';
import { notifyLeftWork } from '../../../state/tableWork';
import { TabsContext } from '../../../state/tabs';
import { FrameQueue } from '../../../utils/FrameQueue';
import { useIpcListener } from '../../../utils/useIpcListener';
import { useLocalEndpointAlerts } from '../../profiles/loading/useLocalEndpointAlerts';
import { normalizeProfileDiagnostic } from '../../profiles/recovery/normalizeProfileDiagnostic';
import { notifyProfileFailure, withdrawProfileNotices } from './profileNotices';
import { notifyReloadResult } from './profileReload';
import { learnFromFailure } from './requestFailures';

/** Feeds what the backend reports about tables and profiles into the store. */
export function useBackendEvents(): void {
  const store = useContext(TabsContext.storeContext);
  const { dispatch } = store;
  // The initializer makes one queue for the life of the component; a new one on each render would
  // split waiting pages between queues.
  const [pages] = useState(() => new FrameQueue());
  useLocalEndpointAlerts();

  useIpcListener('TABLE_DETAILS_RESULT', payload => {
    if (payload.error) learnFromFailure(store, payload.path, payload.error);
    dispatch({ type: 'TABLE_DETAILS_RESULT', payload });
  });
  // Rows and fetch errors share this queue. An error dispatched directly could overtake pages that
  // still wait in it.
  useIpcListener('FETCH_DATA_RESULT', payload => pages.add(() => dispatch({ type: 'FETCH_DATA_RESULT', payload })));
  useIpcListener('FETCH_DATA_ERROR', payload => {
    pages.add(() => {
      dispatch({ type: 'FETCH_DATA_ERROR', payload });
      // Runs inside the queued task, so the profile is judged by the store as it is then, not as
      // it was when the error arrived.
      learnFromFailure(store, payload.path, payload.error);
    });
  });

  useIpcListener('TABLE_WORK_OPEN', notifyLeftWork);

  useIpcListener('REGION_RESULT', payload => dispatch({ type: 'REGION_RESULT', payload }));
  useIpcListener('PROFILE_INVALID', ({ name, error }) => {
    // Only gives notice; the store is not changed by this message.
    notifyProfileFailure('load', name, error);
  });
  useIpcListener('PROFILES_RESULT', payload => {
    // Profiles that came with an error keep their notices.
    for (const { name, error } of payload) if (!error) withdrawProfileNotices(name);
    dispatch({ type: 'PROFILES_RESULT', payload });
  });
  useIpcListener('PROFILE_DISCOVERY_DIAGNOSTIC', payload => {
    dispatch({ type: 'PROFILE_DISCOVERY_DIAGNOSTIC', payload: normalizeProfileDiagnostic(payload) });
  });
  useIpcListener('RELOAD_PROFILE_STARTED', ({ profileName }) => {
    // The same action that requestProfileReload dispatches, so the store also learns of reloads
    // that did not begin there.
    dispatch({ type: 'RELOAD_PROFILE_REQUESTED', profileName });
  });
  useIpcListener('RELOAD_PROFILE_RESULT', payload => {
    // Clears notices about loading and expired sessions. The notice of an earlier failed reload
    // has its own subject, which notifyReloadResult withdraws.
    if (payload.status === 'success') withdrawProfileNotices(payload.profileName);
    dispatch({ type: 'RELOAD_PROFILE_RESULT', payload });
    notifyReloadResult(payload);
  });
}
