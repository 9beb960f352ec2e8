/*
 * Holds the chosen language and switches, has useSnippet write the code from them and from the
 * tab's request and items, and lays the result out in CodeDialog. The code arrives later than the
 * choice, so each snippet carries the language it was written in. The editor gets the code only
 * while that language is still the chosen one, and an empty text otherwise.
 */
import { useState } from 'react';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { DialogControl } from '../../../state/dialogs';
import type { TabRecord } from '../../../state/tabs';
import { Callout, NativeSelect } from '../../../ui';
import { CodeDialog } from '../../dialog/CodeDialog';
import { codeFileName } from '../codeFileName';
import { CODE_TEMPLATES, DEFAULT_OPTIONS } from '../codeTargets';
import type { SnippetRequest } from '../SnippetRequest';
import { OptionToggles } from './OptionToggles';
import { useSnippet } from './useSnippet';

export interface CodeGenerationModalProps extends DialogControl {
  tab: TabRecord;
  /** What the tab reads. Fails with a sentence for the user. The same function stands for the same request. */
  readRequest: () => SnippetRequest;
}

/**
 * One shared array, because the effect in useSnippet depends on the identity of `items`. A new
 * `[]` at each render would start the effect again after every snippet it sets, without end.
 */
const NO_ITEMS = [] as const;

/** Shows what a tab reads as a program in one of several languages. */
export function CodeGenerationModal({ tab, readRequest, isVisible, onClose }: CodeGenerationModalProps) {
  // Holds the entry of CODE_TEMPLATES itself: the snippet's language is compared with it by
  // identity.
  const [codeTarget, setCodeTarget] = useState(CODE_TEMPLATES[0]);
  // One set for all languages, so a switch that Bash does not show keeps its position for the next
  // language.
  const [options, setOptions] = useState(DEFAULT_OPTIONS);
  const items = tab.data?.Items ?? NO_ITEMS;
  const snippet = useSnippet({ codeTarget, options, readRequest, items }, isVisible);
  const { code, error } = snippet;
  const { tableName } = parseTablePath(tab.tablePath);

  return (
    <CodeDialog
      isVisible={isVisible}
      onClose={onClose}
      title="Code Generation"
      choices={
        <>
          {(tab.filteringType ?? 'SIMPLE') !== 'SIMPLE' && (
            <Callout tone="warning">
              This is the code of the filters under "Simple", not of the query you typed.
            </Callout>
          )}
          <NativeSelect
            label="Language"
            options={CODE_TEMPLATES.map(({ name }) => name)}
            value={codeTarget.name}
            onChange={name => setCodeTarget(CODE_TEMPLATES.find(target => target.name === name) ?? codeTarget)}
          />
          <OptionToggles codeTarget={codeTarget} options={options} onChange={setOptions} />
        </>
      }
      errorTitle={`Code generation for ${codeTarget.name} failed:`}
      error={error}
      codeLabel="Generated code"
      language={snippet.codeTarget?.editorLanguage}
      // The code of the language before would be taken for this one.
      code={snippet.codeTarget === codeTarget ? code : ''}
      shownText={code}
      fileName={codeFileName(tableName, codeTarget)}
    />
  );
}
