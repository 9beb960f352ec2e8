import CodeXml from 'lucide-react/icons/code-xml';
import { useCallback, useState } from 'react';
import { CodeGenerationModal } from '../../../codegen';
import type { TabRecord } from '../../../state/tabs';
import { IconButton } from '../../../ui';
import type { QueryState } from '../../types';
import { snippetRequestOf } from './snippetRequestOf';

/** Shows the simple filters as a program that reads the same items. */
export function SnippetButton({ tab, state }: { tab: TabRecord; state: QueryState }) {
  const [isOpen, setOpen] = useState(false);
  const readRequest = useCallback(() => snippetRequestOf(tab, state), [tab, state]);
  return (
    <>
      <IconButton
        id="generate-code-button"
        icon={CodeXml}
        label="Codegen"
        tooltip="Generate code"
        size="xs"
        onClick={() => setOpen(true)}
      />
      <CodeGenerationModal tab={tab} readRequest={readRequest} isVisible={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}
