import CodeXml from 'lucide-react/icons/code-xml';
import { useCallback, useState } from 'react';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { CodeGenerationModal } from '../../../codegen';
import { endpointOfProfile, getSelectedTab, type TabRecord, TabsContext } from '../../../state/tabs';
import { IconButton } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import type { QueryState } from '../../types';
import { snippetRequestOf } from './snippetRequestOf';

/** Shows the simple filters as a program that reads the same items. */
export function SnippetButton({ tab, state }: { tab: TabRecord; state: QueryState }) {
  /** Undefined until it is opened for the first time. */
  const [isOpen, setOpen] = useState<boolean>();
  const open = useCallback(() => setOpen(true), []);
  const { profileName } = parseTablePath(tab.tablePath);
  const endpoint = useStoreSelector(TabsContext, tabs => endpointOfProfile(tabs, profileName));
  const readRequest = useCallback(() => snippetRequestOf(tab, state, endpoint), [tab, state, endpoint]);
  // The filters do not follow the rows, which the code may be about.
  const shownTab = useStoreSelector(TabsContext, tabs => (isOpen ? getSelectedTab(tabs, tab.key) : undefined));
  return (
    <>
      <IconButton
        id="generate-code-button"
        icon={CodeXml}
        label="Codegen"
        tooltip="Generate code"
        size="xs"
        onClick={open}
      />
      {isOpen !== undefined && (
        <CodeGenerationModal
          tab={shownTab ?? tab}
          readRequest={readRequest}
          isVisible={isOpen}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
