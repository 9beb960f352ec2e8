/*
 * Edits the SQL text of the query state and shows below it what can be told before it runs. Each
 * edit is dispatched as SET_SQL_QUERY, and the state that comes back renders the index badge and
 * the parameter names anew, so both follow the typing.
 */
import { useContext } from 'react';
import { Badge, CodeEditor, HelperText, Kbd, PanelFrame } from '../../../ui';
import { templateParametersOf } from '../../query/parameters/templateParameters';
import { TABLE_KEY } from '../../query/request/tableIndexes';
import { indexUsedBySql, predictOperation } from '../../query/run/predictOperation';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import { executeShortcutLabel } from '../executeShortcutLabel';

interface PartiqlEditorProps {
  onExecute: () => void;
  isExecuteDisabled: boolean;
}

/** A statement, with what is known about it before it runs. */
export function PartiqlEditor({ onExecute, isExecuteDisabled }: PartiqlEditorProps) {
  const { state, dispatch } = useContext(QueryStateContext);
  // The index is looked up only when a Query is predicted; for anything else the badge is left
  // out, as it is when no index is found. TABLE_KEY in IndexName stands for the table's own key,
  // so it gets words of its own instead of being shown as a name.
  const usedIndex =
    predictOperation('SQL', state) === 'QUERY' ? indexUsedBySql(state.sqlQuery, state.indexes) : undefined;
  // Read from the state on each render and listed in template form: a parameter called id is shown
  // as {{id}}.
  const parameters = templateParametersOf(state, 'SQL');
  return (
    <div className="flex flex-col gap-1">
      <PanelFrame>
        <CodeEditor
          aria-label="PartiQL statement"
          language="sql"
          height="160px"
          width="100%"
          value={state.sqlQuery}
          onChange={value => dispatch({ type: 'SET_SQL_QUERY', value })}
          onExecute={onExecute}
          isExecuteDisabled={isExecuteDisabled}
        />
      </PanelFrame>
      <HelperText as="div" className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <span>
          <Kbd>{executeShortcutLabel()}</Kbd> runs the statement. Names go in "double quotes", string values in 'single
          quotes'. INSERT, UPDATE and DELETE are supported. Separate statements with a semicolon. Confirmation is shown
          before writes run.
        </span>
        {usedIndex && (
          <Badge tone="info" className="normal-case tracking-normal">
            {usedIndex.IndexName === TABLE_KEY ? "Uses the table's key" : `Uses index ${usedIndex.IndexName}`}
          </Badge>
        )}
        {parameters.length > 0 && (
          <span>
            Parameters: {parameters.map(name => `{{${name}}}`).join(', ')}. You will be asked for values when the
            statement runs.
          </span>
        )}
      </HelperText>
    </div>
  );
}
