import { useState } from 'react';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { DialogControl } from '../../../state/dialogs';
import type { TabRecord } from '../../../state/tabs';
import { Callout, CodeEditor, ModalBase, NativeSelect } from '../../../ui';
import { CodeFooter } from '../../dialog/CodeFooter';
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

const NO_ITEMS = [] as const;

/** Shows what a tab reads as a program in one of several languages. */
export function CodeGenerationModal({ tab, readRequest, isVisible, onClose }: CodeGenerationModalProps) {
  const [codeTarget, setCodeTarget] = useState(CODE_TEMPLATES[0]);
  const [options, setOptions] = useState(DEFAULT_OPTIONS);
  const items = tab.data?.Items ?? NO_ITEMS;
  const snippet = useSnippet({ codeTarget, options, readRequest, items }, isVisible);
  const { code, error } = snippet;
  const { tableName } = parseTablePath(tab.tablePath);

  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      modalTitle="Code Generation"
      className="h-[min(780px,88vh)] sm:w-[min(1160px,94vw)]"
      noContentOverflow
      content={() => (
        <div className="flex min-h-0 flex-1">
          <div className="flex w-80 shrink-0 flex-col gap-5 overflow-y-auto border-line border-r p-4 text-soft">
            <NativeSelect
              label="Language"
              options={CODE_TEMPLATES.map(({ name }) => name)}
              value={codeTarget.name}
              onChange={name => setCodeTarget(CODE_TEMPLATES.find(target => target.name === name) ?? codeTarget)}
            />
            <OptionToggles codeTarget={codeTarget} options={options} onChange={setOptions} />
          </div>
          <div className="flex min-w-0 flex-1 flex-col">
            {error && (
              <Callout
                tone="danger"
                icon
                role="alert"
                title={`Code generation for ${codeTarget.name} failed:`}
                className="m-4 whitespace-pre-line"
              >
                {error}
              </Callout>
            )}
            <div className="min-h-0 flex-1">
              <CodeEditor
                aria-label="Generated code"
                language={snippet.codeTarget?.editorLanguage}
                value={code}
                options={{ readOnly: true }}
              />
            </div>
          </div>
        </div>
      )}
      footer={() => (
        <CodeFooter
          // The code of the language before would be taken for this one.
          code={snippet.codeTarget === codeTarget ? code : ''}
          error={error}
          fileName={codeFileName(tableName, codeTarget)}
        />
      )}
    />
  );
}
