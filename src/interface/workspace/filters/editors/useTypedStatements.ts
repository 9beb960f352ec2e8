/*
 * Gathers the texts of a tab that were typed but not run, those of its other tables included. The
 * page guard and the cleanup of the effect share that one function.
 */
import { useContext, useEffect } from 'react';
import { getSelectedTab, TabsContext } from '../../../state/tabs';
import { keepPage } from '../../../utils/keepPage';
import { offerStatement } from '../../query/run/offerStatement';
import { isOnlyTyped } from '../../query/run/typedStatements';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import { isTypedStatement } from '../startOfMode';

/**
 * Statements and request parameters that never ran are nowhere else: the page asks before it takes them along, and a closed
 * tab offers them.
 */
export function useTypedStatements(tabKey: string): void {
  const tabs = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);
  useEffect(() => {
    // Reads the store at the time of the call, so both users see the latest text without the
    // effect running again on each edit.
    const typedStatements = () => {
      const { otherTables = {}, ...own } = query.getState();
      return [own, ...Object.values(otherTables)]
        .flatMap(({ sqlQuery, rawQuery, tablePath = '' }) =>
          isTypedStatement(sqlQuery, tablePath) ? [sqlQuery, rawQuery] : [rawQuery],
        )
        .filter(isOnlyTyped);
    };
    const release = keepPage(() => typedStatements().length > 0);
    // The cleanup also runs when the component goes away while its tab stays, so the texts are
    // offered only if the tab is gone.
    return () => {
      release();
      if (!getSelectedTab(tabs.getState(), tabKey)) typedStatements().forEach(offerStatement);
    };
  }, [tabs, query, tabKey]);
}
