/*
 * Shows the program's own data section and plays the backend for it. Once mounted, it opens a tab,
 * answers the request for the table's details, then answers the request for data with a first page
 * of rowCount items. After that it hands out the function that brings further pages, each of which
 * goes through the tabs' store like a real result.
 */
import { useContext, useEffect } from 'react';
import { setPlatform } from '../../src/interface/platform';
import { getSelectedTab, TabsContext } from '../../src/interface/state/tabs';
import { useStoreSelector } from '../../src/interface/utils/createReducerContext';
import { DataSection, type UpdatesManager } from '../../src/interface/workspace';
import type { FetchDataRequest } from '../../src/shared/protocol/tables';
import { createFakePlatform } from '../../test/support/fakePlatform';
import { benchItems } from './benchItems';

const PATH = 'bench#eu-west-1#Customers';

const platform = createFakePlatform();
// Runs as the module loads, so the fake is in place before anything renders or sends a request.
setPlatform(platform);

/** Nothing is edited here. */
const updatesManager = { getEnqueuedByTable: () => [] } as Partial<UpdatesManager> as UpdatesManager;

export interface FullTableProps {
  rowCount: number;
  /** Given the function that lets a page of that many items arrive. */
  onReady: (receivePage: (itemCount: number) => void) => void;
}

/** The table of a tab as the program shows it. */
export function FullTable({ rowCount, onReady }: FullTableProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const tab = useStoreSelector(TabsContext, state => getSelectedTab(state));

  // The order matters: each answer needs values from the request that the dispatch before it has
  // caused. The requests are read right after the dispatch, so they must have been sent by the
  // time it returns.
  useEffect(() => {
    dispatch({ type: 'NEW_TAB', profileName: 'bench', tablePath: PATH });
    const { key } = platform.sentOn('TABLE_DETAILS_REQUEST').at(-1)!;
    const Table = {
      TableName: 'Customers',
      KeySchema: [{ AttributeName: 'attribute0', KeyType: 'HASH' as const }],
      AttributeDefinitions: [{ AttributeName: 'attribute0', AttributeType: 'S' as const }],
    };
    dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path: PATH, key, Table } });
    const request = platform.sentOn('FETCH_DATA_REQUEST').at(-1)!;
    let received = 0;
    function receivePage(itemCount: number): void {
      // Only the first page starts the list; later ones carry on from it. After 100,000 items, a
      // page of 100 has the flag set and begins with item 100,000.
      const isPaginatedData = received > 0;
      const Items = benchItems(received, itemCount);
      received += itemCount;
      dispatch({ type: 'FETCH_DATA_RESULT', payload: pageOf(request, Items, isPaginatedData) });
    }
    receivePage(rowCount);
    // Handed out last, so that no page can arrive before the first one.
    onReady(receivePage);
  }, [dispatch, rowCount, onReady]);

  // There is no tab at first, and no schema until the details have been answered; nothing is drawn
  // until then.
  return (
    tab?.schema && (
      <DataSection tab={tab} updatesManager={updatesManager} isShown isFilteringUIVisible details={undefined} />
    )
  );
}

/**
 * The request's fields are spread first, so those below win. willStreamMore stays true on every
 * page, as another may follow at any time.
 */
function pageOf(request: FetchDataRequest, Items: ReturnType<typeof benchItems>, isPaginatedData: boolean) {
  return {
    ...request,
    path: PATH,
    streamId: request.streamId ?? '-1',
    isPaginatedData,
    willStreamMore: true,
    data: { Items, Count: Items.length, ScannedCount: Items.length },
    stats: {
      miliseconds: 10,
      bytes: 100_000,
      consumedCapacity: 1,
      matchedItems: 0,
      pages: 1,
      scannedItems: 0,
      elapsedMilliseconds: 0,
    },
  };
}
