import { useContext, useEffect, useState } from 'react';
import { formatCount } from '../../../../shared/text/countOf';
import { refetchLastQuery, type TabRecord, TabsContext } from '../../../state/tabs';
import { Button } from '../../../ui';
import { hasMoreItems } from '../../data/hasMoreItems';
import { tableIndexes } from '../../query/request/tableIndexes';
import { asksForAllItems, rowSourceOf } from '../../rowSource';
import { EmptyResultNote } from './EmptyResultNote';
import { describeSearch } from './OtherQueryNote';
import { ResultNote } from './ResultNote';

interface ResultNotesProps {
  tab: TabRecord;
  /** The user sees what the rows were asked for with. */
  hasFilterBar?: boolean;
}

/** Says over the rows what they are not: the answer to the last query, or whole items. */
export function ResultNotes({ tab, hasFilterBar = true }: ResultNotesProps) {
  const { indexName } = rowSourceOf(tab);
  const index = tableIndexes(tab).find(({ IndexName }) => IndexName === indexName);
  const hasRows = tab.data && !tab.isDataLoading;
  return (
    <>
      {tab.isDataLoading && Boolean(tab.data?.Items?.length) && <WaitingNote />}
      {hasRows && isOfEarlierQuery(tab) && (
        <ResultNote tone="warning">
          The last query {tab.stats?.stopReason === 'cancelled' ? 'was paused before any item came' : 'failed'}. These
          rows are still the result of an earlier query.
        </ResultNote>
      )}
      {hasRows && index?.attributes && (
        <ResultNote>These rows come from index {indexName}, which holds only some attributes of each item.</ResultNote>
      )}
      {hasRows && tab.rowsRequest?.params?.Select === 'COUNT' && (
        <ResultNote>This request only counts items: {countedText(tab)}.</ResultNote>
      )}
      {hasRows && !hasFilterBar && !isOfEarlierQuery(tab) && !asksForAllItems(tab) && (
        <ResultNote>{describeSearch(tab.rowsRequest)} The filters are hidden.</ResultNote>
      )}
      {hasRows && tab.isOutdated && <OutdatedNote tab={tab} />}
      <EmptyResultNote tab={tab} />
    </>
  );
}

function countedText(tab: TabRecord): string {
  const found = `${formatCount(tab.stats?.items ?? 0)} found`;
  return hasMoreItems(tab) ? `${found} so far, and more are left to count` : found;
}

/** For rows that are too dear to be read again unasked. */
function OutdatedNote({ tab }: { tab: TabRecord }) {
  const { dispatch } = useContext(TabsContext.storeContext);
  return (
    <ResultNote tone="warning">
      Items were changed since these rows were read. Refetch to see which belong here now.
      <Button variant="link" size="xs" onClick={() => refetchLastQuery(tab, dispatch, true)}>
        Refetch
      </Button>
    </ResultNote>
  );
}

/** Milliseconds. Most answers come before anybody could read the note. */
const SILENCE = 1_500;

function WaitingNote() {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), SILENCE);
    return () => clearTimeout(timer);
  }, []);
  return (
    isLate && (
      // Over the names of the columns: rows that move would be pressed in the place of others.
      <div className="pointer-events-none relative z-10 h-0">
        <ResultNote>No answer yet. Until it comes, these rows are those of an earlier query.</ResultNote>
      </div>
    )
  );
}

/** A query that ended before its first page has no place to go on from. */
function isOfEarlierQuery({ error, stats, sqlNextToken, isStreaming }: TabRecord): boolean {
  const isCutOff = Boolean(error) || stats?.stopReason === 'cancelled';
  return isCutOff && !isStreaming && !stats?.lastKey && !sqlNextToken;
}
