/*
 * Chooses what fills a tab that has no schema to show, by a chain of early returns: loading, a
 * failed load, a section that needs a table, and otherwise the welcome screen. The first that
 * holds wins, so a table that is loading again hides its earlier error.
 */
import { useContext } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { EmptyState, Spinner } from '../../ui';
import { ProfileLoadErrorPanel } from '../screens';
import { WelcomeScreen } from '../welcome/WelcomeScreen';
import { CenteredNotice } from './CenteredNotice';

interface NoTableProps {
  tab: TabRecord;
  /** The section of the tab can do nothing without one. */
  needsTable: boolean;
}

/** The main area of a tab that has no table, or none yet. */
export function NoTable({ tab, needsTable }: NoTableProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const { tablePath, schemaError } = tab;

  if (tab.isSchemaLoading) {
    return (
      <CenteredNotice isLate>
        <Spinner label="Loading schema..." />
      </CenteredNotice>
    );
  }
  // Without this the welcome screen or the request for a table would stand here while the data is
  // on its way.
  if (tab.isDataLoading) return null;
  if (schemaError) {
    // Retry dispatches the same action as choosing a table, with the path that the tab already
    // has.
    return (
      <div className="flex flex-1 items-center overflow-auto">
        <ProfileLoadErrorPanel
          error={schemaError}
          label={`Table ${parseTablePath(tablePath).tableName} could not be opened`}
          onRetry={() => dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: tablePath })}
        />
      </div>
    );
  }
  if (needsTable) {
    return (
      <EmptyState
        className="m-auto"
        title="No table selected"
        description="Please select a table to start building operations"
      />
    );
  }
  return <WelcomeScreen />;
}
