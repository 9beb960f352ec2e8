/*
 * Works out from the tab records which requests a lost session cut short, and sends them again
 * once the session is back. Rows are fetched again through the store, while table details are
 * asked of the backend directly. One notice then tells how many were repeated.
 */
import type { FetchParams } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { isCredentialError } from '../../../platform/safeErrors';
import { notifyInfo } from '../../../state/Notifications';
import type { TabRecord } from '../../../state/tabs';
import type { TabsStore } from '../TabsStore';

/** A request that failed for want of credentials, to repeat when they are back. */
export type InterruptedRequest =
  { kind: 'fetch'; params: FetchParams } | { kind: 'describe'; tabKey: string; tablePath: string };

/** Repeats what tabs with tables of the profile were waiting for when its session ended. */
export function rerunInterruptedRequests(store: TabsStore, profileName: string, reason: string): void {
  // The list is complete before the first dispatch, so changes that a repeated request makes to
  // the tabs cannot alter it.
  const requests = findInterruptedRequests(store.getState().tabs, profileName);
  for (const request of requests) {
    if (request.kind === 'fetch') store.dispatch({ type: 'FETCH_DATA_REQUEST', params: request.params });
    else platform.channelClient.send('TABLE_DETAILS_REQUEST', { tablePath: request.tablePath, key: request.tabKey });
  }
  // With nothing to repeat, the user gets no notice.
  if (requests.length === 0) return;
  const count = countOf(requests.length, 'interrupted request');
  notifyInfo(`${reason} for profile ${profileName}; re-running ${count}.`);
}

/**
 * Tabs that are loading or streaming are left out, as a second request would run beside the first.
 */
function findInterruptedRequests(tabs: readonly TabRecord[], profileName: string): InterruptedRequest[] {
  return tabs
    .filter(tab => parseTablePath(tab.tablePath).profileName === profileName)
    .filter(tab => !tab.isDataLoading && !tab.isSchemaLoading && !tab.isStreaming)
    .flatMap(tab => interruptedRequestOf(tab) ?? []);
}

function interruptedRequestOf(tab: TabRecord): InterruptedRequest | undefined {
  const { key, tablePath, schema, error, lastParamsUsed } = tab;
  // A tab without a schema goes on whatever its error is; with a schema, only a credential error
  // counts as an interruption.
  if (schema && !isCredentialError(error)) return undefined;
  // Rows can be fetched again only with a schema and earlier parameters. A tab with a schema but
  // no lastParamsUsed is described again instead. The tab's own path and key override those in the
  // old parameters.
  return schema && lastParamsUsed
    ? { kind: 'fetch', params: { ...lastParamsUsed, tablePath, key } }
    : { kind: 'describe', tabKey: key, tablePath };
}
