import { useContext, useEffect } from 'react';
import { getSelectedTab, TabsContext } from '../../../state/tabs';
import { keepPage } from '../../../utils/keepPage';
import { typedTexts } from '../../editor/useTypedText';
import { offerQueries, typedQueriesOf } from '../../query/run/typedQueries';
import { QueryStateContext } from '../../query/state/QueryStateContext';

/** In milliseconds. To look for them takes a while, and who goes on typing has not lost anything. */
const PAUSE = 500;

/**
 * Queries that never ran are nowhere else: the page asks before it takes them along, a closed tab offers them, and the next
 * start tells when they went with the program.
 */
export function useTypedQueries(tabKey: string): void {
  const tabs = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);
  useEffect(() => {
    const typedQueries = () => {
      const { otherTables = {}, ...own } = query.getState();
      return [own, ...Object.values(otherTables)].flatMap(typedQueriesOf);
    };
    const release = keepPage(() => typedQueries().length > 0);
    let isKnown = false;
    const know = (isThere: boolean) => {
      if (isThere !== isKnown) typedTexts.dispatch(isThere ? 1 : -1);
      isKnown = isThere;
    };
    let pause: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      pause ??= setTimeout(() => {
        pause = undefined;
        know(typedQueries().length > 0);
      }, PAUSE);
    };
    // A tab changes when its query runs.
    const stops = [query, tabs].map(store => store.subscribe(look));
    look();
    return () => {
      release();
      for (const stop of stops) stop();
      clearTimeout(pause);
      know(false);
      if (!getSelectedTab(tabs.getState(), tabKey)) offerQueries(typedQueries());
    };
  }, [tabs, query, tabKey]);
}
