/*
 * Renders the filters as rows, with buttons to add, clear or prefill them and notes on grouping
 * and index use below. The rows live in the query store: edits and removals are dispatched there
 * and come back through the state prop. Refs and a short-lived id only steer the focus after a
 * change. The callbacks are kept stable so that memoized rows and actions can skip renders, which
 * is why they read the stores at the time of the call.
 */
import ListPlus from 'lucide-react/icons/list-plus';
import Plus from 'lucide-react/icons/plus';
import { type KeyboardEvent, memo, type Ref, useCallback, useContext, useEffect, useRef, useState } from 'react';
import { tellStrayText } from '../../../state/strayText';
import { getSelectedTab, type TabRecord, TabsContext } from '../../../state/tabs';
import { Button, Callout, DropdownMenu, HelperText, type MenuEntry } from '../../../ui';
import { randomId } from '../../../utils/randomId';
import { typesIn } from '../../paths/earlierItems';
import { isKeyRow, keyNamesOf } from '../../query/keyFilters';
import { declaredTypeOf } from '../../query/request/declaredTypes';
import { checkFilterGroups } from '../../query/request/filterExpression';
import { replaceQuery } from '../../query/run/typedQueries';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import type { FilterExpression, QueryIndex, QueryState } from '../../types';
import { followType } from './changeFilterRow';
import { combinedFilters } from './combinedFilters';
import { FilterRow } from './FilterRow';
import { IndexNote } from './IndexNote';

interface SimpleFiltersProps {
  tab: TabRecord;
  state: QueryState;
  /** Names of attributes that the loaded items have or had. */
  knownNames: readonly string[];
  /** Enter in a field runs the query. */
  onRun: () => void;
}

/** The filters as a form. */
export function SimpleFilters({ tab, state, knownNames, onRun }: SimpleFiltersProps) {
  const query = useContext(QueryStateContext.storeContext);
  const { dispatch } = query;
  const rows = state.filterExpressions;
  // Key rows are never combined by AND or OR. With the rows key, A, B this holds A and B: the key
  // has index -1 and A has 0, so only B, with 1, gets the choice.
  const freeRows = rows.filter(row => !isKeyRow(row));
  const groups = checkFilterGroups(rows);
  const combined = combinedFilters(rows);
  const [addedId, setAddedId] = useState<string>();
  // A former query may bring the same row back, which must not take the keyboard then.
  useEffect(() => {
    // Autofocus counts only when the field mounts, and that has happened by now, so the id can go.
    if (addedId) setAddedId(undefined);
  }, [addedId]);
  const addButton = useRef<HTMLButtonElement>(null);
  const form = useRef<HTMLDivElement>(null);
  const isPatternNew = useRef(false);

  const add = useCallback(() => {
    // Made here and not in the reducer, so that the row can be recognised as the new one when it
    // arrives.
    const id = randomId();
    setAddedId(id);
    dispatch({ type: 'ADD_NEW_FILTER_EXPRESSION', id });
  }, [dispatch]);

  const startPattern = useCallback(
    (index: QueryIndex) => {
      // A ref, as the flag must reach the effect below without causing a render. It has to be set
      // before the rows change.
      isPatternNew.current = true;
      replaceQuery(query, { type: 'SET_QUERY_PATTERN', index });
    },
    [query],
  );

  // Until the menu has closed, nothing outside of it takes the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: they come with the pattern
  useEffect(() => {
    // Without the flag the rows changed for another reason, such as typing, and the focus must
    // stay where it is.
    if (isPatternNew.current) form.current?.querySelector('textarea')?.focus();
    isPatternNew.current = false;
  }, [rows]);

  const tabs = useContext(TabsContext.storeContext);
  const { key, tablePath } = tab;
  const change = useCallback(
    (row: FilterExpression) => {
      // Reading the items from the store, not from the tab prop, keeps this callback the same
      // while more items load; otherwise each page would render all rows.
      const typeAt = typesIn(tablePath, getSelectedTab(tabs.getState(), key)?.data?.Items);
      // The row as it was before this edit, so that followType can compare the two. If it is no
      // longer in the store, the edited row is passed on as it is.
      const before = query.getState().filterExpressions.find(({ id }) => id === row.id);
      const newFilterExpression = before ? followType(row, before, typeAt) : row;
      dispatch({ type: 'CHANGE_FILTER_EXPRESSION', id: row.id, newFilterExpression });
    },
    [dispatch, tabs, query, key, tablePath],
  );

  const remove = useCallback(
    (id: string) => {
      // The focus would be lost with the row.
      addButton.current?.focus();
      dispatch({ type: 'REMOVE_FILTER_EXPRESSION', id });
    },
    [dispatch],
  );

  function runOnEnter(event: KeyboardEvent) {
    // While an input method is composing, Enter confirms the text and must not run the query. Ctrl
    // and Meta are not excluded, so they run it too. The key here is the pressed one and hides the
    // tab's key from above.
    const { target, key, shiftKey, altKey, repeat } = event;
    // With Shift or Alt the key begins a line.
    if (key !== 'Enter' || shiftKey || altKey || event.nativeEvent.isComposing || repeat) return;
    // On a button, Enter keeps its usual meaning and presses it.
    if (!(target instanceof Element && target.matches('input, textarea, select'))) return;
    // The key chooses a suggestion.
    if (target.hasAttribute('aria-activedescendant')) return;
    // Keeps the key from its default action, such as a new line in a textarea.
    event.preventDefault();
    onRun();
  }

  return (
    <div
      ref={form}
      id="simple-filters"
      // In a narrow bar the filters have lines of their own. Many of them scroll, and leave room for the items.
      className="-m-1 flex max-h-[40vh] min-w-0 flex-1 flex-col gap-1 overflow-y-auto p-1 *:shrink-0 @max-3xl:order-last @max-3xl:basis-full"
      onKeyDownCapture={event => {
        // Runs in the capture phase, before the handlers of the fields themselves. The order
        // matters: a press whose default is already prevented after this call does not run the
        // query.
        tellStrayText(event);
        if (!event.defaultPrevented) runOnEnter(event);
      }}
    >
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
        {rows.map(row => (
          <FilterRow
            key={row.id}
            row={row}
            knownNames={knownNames}
            canCombine={freeRows.indexOf(row) > 0}
            canGroup={freeRows.length > 1}
            declaredType={declaredTypeOf(row, tab.schema?.AttributeDefinitions ?? [])}
            isNew={row.id === addedId}
            onChange={change}
            onRemove={remove}
          />
        ))}
        <FilterActions indexes={state.indexes} addButton={addButton} onAdd={add} onPattern={startPattern} />
      </div>
      {!groups.balanced && (
        <Callout tone="warning" role="alert">
          {groups.message} Fix the "(" and ")" markers before running.
        </Callout>
      )}
      {combined && <HelperText>This finds {combined}. Set "(" and ")" to join the filters in another way.</HelperText>}
      <IndexNote state={state} schema={tab.schema} />
    </div>
  );
}

interface FilterActionsProps {
  indexes: readonly QueryIndex[];
  addButton: Ref<HTMLButtonElement>;
  onAdd: () => void;
  onPattern: (index: QueryIndex) => void;
}

/**
 * Gets no rows as props, so typing in a filter leaves it alone as long as the indexes and
 * callbacks stay the same.
 */
const FilterActions = memo(function FilterActions({ indexes, addButton, onAdd, onPattern }: FilterActionsProps) {
  const { dispatch } = useContext(QueryStateContext.storeContext);
  return (
    <div className="flex items-center gap-1">
      <Button ref={addButton} variant="ghost" size="xs" icon={Plus} aria-label="Add another filter" onClick={onAdd}>
        Add filter
      </Button>
      <QueryPatterns indexes={indexes} onPattern={onPattern} />
      <Button
        variant="ghost"
        size="xs"
        aria-label="Clear filters"
        onClick={() => dispatch({ type: 'REMOVE_ALL_FILTER_EXPRESSIONS' })}
      >
        Clear
      </Button>
    </div>
  );
});

/** Offers rows for the keys of each index. */
function QueryPatterns({ indexes, onPattern }: Pick<FilterActionsProps, 'indexes' | 'onPattern'>) {
  const patterns: MenuEntry[] = indexes.map(index => ({
    id: index.IndexName,
    label: describeIndex(index),
    // Hands over the whole index, as the pattern is built from its keys and not just its name.
    onSelect: () => onPattern(index),
  }));
  // Stands in for an empty menu, as an entry that cannot be chosen.
  const noPatterns = [{ label: 'This table has no usable indexes', isDisabled: true }];
  return (
    <DropdownMenu
      items={patterns.length > 0 ? patterns : noPatterns}
      aria-label="Query patterns"
      popoverClassName="max-w-140"
    >
      <Button variant="ghost" size="xs" icon={ListPlus}>
        Query patterns
      </Button>
    </DropdownMenu>
  );
}

/**
 * An index "byEmail" with the keys email and date gives: Index: byEmail (Partition Key: email,
 * Sort Key: date). Without a sort key the part from the comma on is left out.
 */
function describeIndex(index: QueryIndex): string {
  const [partitionKey, sortKey] = keyNamesOf(index);
  const sortKeyPart = sortKey ? `, Sort Key: ${sortKey}` : '';
  return `Index: ${index.IndexName} (Partition Key: ${partitionKey}${sortKeyPart})`;
}
