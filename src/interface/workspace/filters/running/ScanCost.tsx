/*
 * Shows what a full table scan is estimated to cost, once as a short RCU figure and once as a
 * popover with the explanation. The popover also names the indexes whose keys would let a Query
 * take the place of the Scan. In SIMPLE mode each of them is a button that dispatches USE_INDEX to
 * the query state; in SQL mode it is only a sentence, as nothing here rewrites the statement. The
 * estimate comes in as a prop and is not computed here.
 */
import Gauge from 'lucide-react/icons/gauge';
import { useContext } from 'react';
import type { FilteringType } from '../../../state/tabs';
import { Button, HintPopover, IconButton } from '../../../ui';
import { keyNamesOf } from '../../query/keyFilters';
import { TABLE_KEY } from '../../query/request/tableIndexes';
import { describeFullScan, type FullScanEstimate, formatRcu } from '../../query/run/fullScan';
import { indexesPinnedBySql } from '../../query/run/predictOperation';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import type { QueryIndex, QueryState } from '../../types';

/** What the run will cost, inside its button. */
export function ScanCostBadge({ estimate }: { estimate: FullScanEstimate }) {
  return (
    <span
      title="Estimated full scan cost, eventually consistent reads"
      // Where it would push the buttons into a line of their own, the hint beside them still says it.
      className="font-normal tabular-nums opacity-80 @max-[480px]:hidden"
    >
      ~{formatRcu(estimate.rcu)} RCU
    </span>
  );
}

interface ScanCostHintProps {
  estimate: FullScanEstimate;
  state: QueryState;
  mode: FilteringType;
}

/** Explains the cost and names the indexes that would avoid it. */
export function ScanCostHint({ estimate, state, mode }: ScanCostHintProps) {
  const { dispatch } = useContext(QueryStateContext);
  return (
    <HintPopover
      aria-label="Scan estimate"
      placement="bottom end"
      content={close => (
        <div className="flex flex-col items-start gap-2">
          {describeFullScan(estimate)}
          {helpfulIndexes(state, mode).map(index =>
            mode === 'SQL' ? (
              <span key={index.IndexName}>A Query on {indexWording(index)} would avoid the scan.</span>
            ) : (
              <Button
                key={index.IndexName}
                variant="link"
                size="xs"
                title={`Run a Query on ${indexWording(index)} instead of a Scan`}
                onClick={() => {
                  // This changes the query state only; the component starts no run itself.
                  dispatch({ type: 'USE_INDEX', indexName: index.IndexName });
                  close();
                }}
              >
                Use index {index.IndexName === TABLE_KEY ? '(table key)' : index.IndexName}
              </Button>
            ),
          )}
        </div>
      )}
    >
      <IconButton icon={Gauge} label="Scan estimate" size="xs" />
    </HintPopover>
  );
}

/**
 * The form's state already holds the usable indexes, while for SQL they are worked out from the
 * text of the statement. Any other mode gets an empty list, so the popover then shows the
 * description alone.
 */
function helpfulIndexes(state: QueryState, mode: FilteringType): QueryIndex[] {
  const { indexes, usableIndexes, sqlQuery } = state;
  if (mode === 'SIMPLE') return usableIndexes;
  return mode === 'SQL' ? indexesPinnedBySql(sqlQuery, indexes) : [];
}

/**
 * Names only the partition key, the first of the key names: an index "byEmail" on email and date
 * reads: index "byEmail" (email).
 */
function indexWording(index: QueryIndex): string {
  const [partitionKey] = keyNamesOf(index);
  return index.IndexName === TABLE_KEY
    ? `the table key (${partitionKey})`
    : `index "${index.IndexName}" (${partitionKey})`;
}
