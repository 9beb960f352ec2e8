import { useContext } from 'react';
import { DesignerErrorBoundary } from '../../designer';
import { platform } from '../../platform';
import { TabsContext } from '../../state/tabs';
import { useSaveResults } from '../../state/useSaveResults';
import { newTablePrefill } from './newTablePrefill';

/** The designer of a tab. Its exports go to files, and a table that it has designed to the form for new tables. */
export function DesignerSection({ tabKey }: { tabKey: string }) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const { saveAsJSONDocument, saveAsJS } = useSaveResults(platform.channelClient);
  return (
    <DesignerErrorBoundary
      tabKey={tabKey}
      onExport={value => void saveAsJSONDocument(value)}
      onOnetableExport={value => void saveAsJSONDocument(value)}
      onDynamoDBToolboxModelExport={code => void saveAsJS(code)}
      setNewTableInitialData={data => {
        newTablePrefill.current = data;
        dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'NEW_TABLE' });
      }}
    />
  );
}
