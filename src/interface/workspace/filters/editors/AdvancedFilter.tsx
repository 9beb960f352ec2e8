import { useContext } from 'react';
import { CodeEditor, HelperText, PanelFrame } from '../../../ui';
import { QueryStateContext } from '../../query/state/QueryStateContext';

/** The parameters of a Query or a Scan as JSON. */
export function AdvancedFilter() {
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
        />
      </PanelFrame>
      <HelperText>DynamoDB Scan / Query parameters as JSON, as the SDK takes them.</HelperText>
    </div>
  );
}
