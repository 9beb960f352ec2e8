/*
 * Tells below the filter form whether the run will be a Query or a Scan and lets the user switch.
 * It reads the used and the usable indexes from the query state, and each link dispatches a choice
 * back, after which the note renders anew from the changed state. With no usable index there is
 * nothing to choose, so nothing is shown.
 */
import Info from 'lucide-react/icons/info';
import { type ReactNode, useContext } from 'react';
import type { TableDescription } from '../../../../shared/protocol/tables';
import { Button, HelperText, HintPopover, IconButton, NativeSelect } from '../../../ui';
import { TABLE_KEY } from '../../query/request/tableIndexes';
import { keyOfMissingItems } from '../../query/run/missingItems';
import { predictOperation } from '../../query/run/predictOperation';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import { FORCE_SCAN } from '../../query/state/queryReducer';
import type { QueryIndex, QueryState } from '../../types';

const QUERY_VS_SCAN =
  'DynamoDB supports two types of read operations: Query and Scan. Scan reads the entire table for a result; Query uses the primary key or an index key, so it is faster and cheaper. A Query is only possible when a filter pins an attribute that is the partition key of the table or of an index.';

/** Says which index will be used and offers the others. */
export function IndexNote({ state, schema }: { state: QueryState; schema: TableDescription | undefined }) {
  const { dispatch } = useContext(QueryStateContext);
  const { usedIndex, usableIndexes, scanIndexForward } = state;
  // Also called with FORCE_SCAN, which travels in the same field as a real index name.
  const chooseIndex = (indexName: string) => dispatch({ type: 'USE_INDEX', indexName });

  // A used index alone is not enough: the prediction may still be something other than a Query,
  // and then the note must speak of a Scan.
  if (!usedIndex || predictOperation('SIMPLE', state) !== 'QUERY') {
    // Only the first usable index is offered here; the others appear as links once a Query is in
    // use.
    const [usable] = usableIndexes;
    if (!usable) return null;
    const { IndexName } = usable;
    return (
      <NoteLine>
        Sorvanta will run a Scan operation.
        <NoteLink onClick={() => chooseIndex(IndexName)}>{`Use Query on ${indexText(usable)} instead`}</NoteLink>
        <HintPopover
          aria-label="Query vs Scan"
          content={
            <>
              <strong className="block font-semibold text-normal">Query vs Scan</strong>
              {QUERY_VS_SCAN}
            </>
          }
        >
          <IconButton icon={Info} label="Why a Scan?" size="xs" className="size-5" />
        </HintPopover>
      </NoteLine>
    );
  }
  // A secondary index holds only items that have its key attributes, so a Query on it can find
  // fewer than a Scan. For a missing key "email" the note adds: Items without "email" are not in
  // it. Until the schema is known, the sentence is left out.
  const missingKey = schema && keyOfMissingItems(state, schema);
  const missingItems = missingKey ? ` Items without "${missingKey}" are not in it.` : '';
  return (
    <NoteLine>
      {/* In one piece, as the other note is: its link then turns into this one and keeps the focus. */}
      {`Sorvanta will run a Query using ${indexText(usedIndex)}.${missingItems}`}
      <NoteLink onClick={() => chooseIndex(FORCE_SCAN)}>Use scan instead</NoteLink>
      {usableIndexes
        .filter(({ IndexName }) => IndexName !== usedIndex.IndexName)
        .map(({ IndexName }) => (
          <NoteLink key={IndexName} onClick={() => chooseIndex(IndexName)}>
            {`Use ${indexText({ IndexName })} instead`}
          </NoteLink>
        ))}
      <span className="flex items-center gap-2">
        Sort
        <NativeSelect
          aria-label="Sort order"
          options={['Asc', 'Desc']}
          value={scanIndexForward ? 'Asc' : 'Desc'}
          onChange={order => dispatch({ type: 'SET_SCAN_INDEX_FORWARD', scanIndexForward: order === 'Asc' })}
          size="xs"
        />
      </span>
    </NoteLine>
  );
}

/** The table's own key is among the indexes. */
function indexText({ IndexName }: Pick<QueryIndex, 'IndexName'>): string {
  // Needs just the name, so callers that hold no whole index can use it. The table's key gets
  // words of its own, since TABLE_KEY is a marker and not an index name.
  return IndexName === TABLE_KEY ? "the table's key" : `index "${IndexName}"`;
}

function NoteLine({ children }: { children: ReactNode }) {
  return (
    <HelperText as="div" className="flex min-h-7 flex-wrap items-center gap-x-2">
      {children}
    </HelperText>
  );
}

function NoteLink({ children, onClick }: { children: ReactNode; onClick: () => void }) {
  return (
    <Button variant="link" size="xs" onClick={onClick}>
      {children}
    </Button>
  );
}
