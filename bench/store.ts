// Puts a thousand pages of items into one tab: the last ones must cost what the first ones did.
import type { FetchDataResult } from '../src/shared/protocol/tables';
import { compare, conclude } from './harness';

const PAGES = 1000;
const MEASURED_PAGES = 100;
const ITEMS_PER_PAGE = 100;
const TABLE = 'dev#eu-west-1#Orders';

// The modules of the page look for these as soon as they load.
const storage = new Map<string, string>();
const localStorage = {
  getItem: (key: string) => storage.get(key) ?? null,
  setItem: (key: string, text: string) => storage.set(key, text),
};
Object.assign(globalThis, { window: { addEventListener() {} }, localStorage });
const { createStore } = await import('../src/interface/utils/createStore');
const { createTab } = await import('../src/interface/state/tabs/tabRecord');
const { receivePage } = await import('../src/interface/state/tabs/receivePage');

const pages = Array.from({ length: PAGES }, (_, page): FetchDataResult => {
  const Items = Array.from({ length: ITEMS_PER_PAGE }, (_, item) => ({
    pk: `CUSTOMER#${page}`,
    sk: `ORDER#${item}`,
    total: item * 1.5,
    status: 'OPEN',
    address: { street: 'Long Road', number: item },
    [`note${item % 7}`]: 'Leave the parcel with the neighbour.',
  }));
  return {
    tablePath: TABLE,
    path: TABLE,
    key: 'tab',
    requestKey: 'request',
    streamId: 'request',
    operationType: 'SCAN',
    isPaginatedData: page > 0,
    willStreamMore: true,
    data: { Items, Count: ITEMS_PER_PAGE },
    stats: {
      miliseconds: 1,
      bytes: 1,
      consumedCapacity: 1,
      pages: page + 1,
      matchedItems: page * ITEMS_PER_PAGE,
      scannedItems: page * ITEMS_PER_PAGE,
      elapsedMilliseconds: page,
    },
  };
});

/** The milliseconds that the pages after `loaded` earlier ones take. */
function timeBehind(loaded: number): number {
  const tab = { ...createTab({ tablePath: TABLE }), requestKey: 'request', streamId: 'request', isDataLoading: true };
  const store = createStore(receivePage, tab);
  for (const page of pages.slice(0, loaded)) store.dispatch(page);
  const measured = pages.slice(loaded, loaded + MEASURED_PAGES);
  globalThis.gc?.();
  const start = performance.now();
  for (const page of measured) {
    store.dispatch(page);
    // What drawing the end of the table reads.
    store.getState().data?.Items?.at(-1);
  }
  return performance.now() - start;
}

const ratio = await compare({
  ours: () => timeBehind(PAGES - MEASURED_PAGES),
  reference: () => timeBehind(0),
});
conclude({ name: 'store', ratio, limit: 1.5 });
