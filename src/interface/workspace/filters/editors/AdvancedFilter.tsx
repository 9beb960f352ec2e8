/*
 * Shows the raw request parameters in a JSON editor bound to the shared query state: each edit
 * goes out as SET_RAW_QUERY and comes back as the editor's value. Running is left to the caller
 * through onExecute, which is handed no text, so the state is what holds it.
 */
import { useContext } from 'react';
import { CodeEditor, HelperText, Kbd, PanelFrame } from '../../../ui';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import { executeShortcutLabel } from '../executeShortcutLabel';

/** The parameters of a Query or a Scan as JSON. */
export function AdvancedFilter({ onExecute }: { onExecute: () => void }) {
  const { state, dispatch } = useContext(QueryStateContext);
  return (
    <div className="flex flex-col gap-1">
      <PanelFrame>
        <CodeEditor
          aria-label="Request parameters"
          language="json"
          height="200px"
          width="100%"
          value={state.rawQuery}
          onChange={value => dispatch({ type: 'SET_RAW_QUERY', value })}
          onExecute={onExecute}
        />
      </PanelFrame>
      <HelperText>
        DynamoDB Scan / Query parameters as JSON, as the SDK takes them. <Kbd>{executeShortcutLabel()}</Kbd> runs them.
      </HelperText>
    </div>
  );
}
