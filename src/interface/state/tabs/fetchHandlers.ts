/*
 * Handles the actions by which a tab reads its table, from the request through its pages to a
 * pause, a resumption or a failure. A request goes out while the state is being changed:
 * startFetch and resumeFetch send it and store a fresh requestKey in the tab. That key later tells
 * whether a failure still concerns the tab. Where no tab fits, the handlers here that look one up
 * return the state object unchanged.
 */
import { platform } from '../../platform';
import { withdrawNotice } from '../Notifications';
import { changeTab, replaceTab } from './changes';
import { resumeFetch, startFetch } from './fetching';
import type { TabsHandlers } from './handlers';
import { notifyReadFailure } from './notifyReadFailure';
import { receivePage } from './receivePage';
import { receiveTableDetails } from './receiveTableDetails';
import { getSelectedTab } from './selectors';
import type { TabRecord } from './types';

/** What was said of a failure is no longer true after the next page. */
const readOf = ({ key }: TabRecord) => `read ${key}`;

export const fetchHandlers = {
  FETCH_DATA_REQUEST: (state, { params }) => {
    const tab = getSelectedTab(state, params?.key);
    return tab && params ? replaceTab(state, startFetch(tab, params)) : state;
  },

  TABLE_DETAILS_RESULT: (state, { payload }) => receiveTableDetails(state, payload),

  FETCH_DATA_RESULT: (state, { payload }) => {
    const tab = getSelectedTab(state, payload.key);
    if (!tab) return state;
    const received = receivePage(tab, payload);
    // The notice is found by its subject, so this must be the same readOf text that
    // FETCH_DATA_ERROR passes on.
    if (tab.error && !received.error) withdrawNotice('error', readOf(tab));
    return replaceTab(state, received);
  },

  FETCH_DATA_ERROR: (state, { payload: { key, requestKey, error, params } }) => {
    const tab = getSelectedTab(state, key);
    // A newer fetch has replaced requestKey, so a late failure of the earlier one must not stop it
    // or show its error.
    if (!tab || tab.requestKey !== requestKey) return state;
    const details = () => ({ type: 'SHOW_MODAL', data: { error }, params }) as const;
    notifyReadFailure(error, 'Failed to fetch the data', details, readOf(tab));
    return changeTab(state, tab, {
      isDataLoading: false,
      isStreaming: false,
      streamId: undefined,
      error,
      stats: tab.stats && { ...tab.stats, stopReason: 'error', stopLimit: undefined },
    });
  },

  RESUME_STREAM: state => {
    const tab = getSelectedTab(state);
    return tab ? replaceTab(state, resumeFetch(tab)) : state;
  },

  // The tab keeps the id of the stream, by which it knows pages that were already on their way.
  PAUSE_STREAM: (state, { streamId }) => {
    const tab = streamId ? state.tabs.find(candidate => candidate.streamId === streamId) : undefined;
    // A stream awaiting its first page has only isDataLoading set, a resumed one only isStreaming;
    // either can be paused.
    if (!tab || !streamId || !(tab.isStreaming || tab.isDataLoading)) return state;
    platform.channelClient.send('PAUSE_STREAM_REQUEST', streamId);
    const stats = tab.stats && { ...tab.stats, stopReason: 'cancelled' as const, stopLimit: undefined };
    return replaceTab(state, { ...tab, isDataLoading: false, isStreaming: false, stats });
  },
} satisfies Partial<TabsHandlers>;
