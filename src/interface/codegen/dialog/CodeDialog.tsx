import type { ReactNode } from 'react';
import type { DialogControl } from '../../state/dialogs';
import { Callout, CodeEditor, ModalBase } from '../../ui';
import { CodeFooter, type CodeFooterProps } from './CodeFooter';

interface CodeDialogProps extends DialogControl, CodeFooterProps {
  title: string;
  /** What the user can choose, beside the code. */
  choices: ReactNode;
  /** Stands over the error. */
  errorTitle: string;
  /** Of the code, for those who cannot see where it is. */
  codeLabel: string;
  language: string | undefined;
  /** What stands in the place of the code, where that is not the code to take along. */
  shownText?: string;
}

/** Shows generated code beside the choices that it was made with, and takes it along. */
export function CodeDialog({ isVisible, onClose, title, choices, errorTitle, codeLabel, ...props }: CodeDialogProps) {
  const { code, error, fileName, language, shownText = code } = props;
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      modalTitle={title}
      className="h-[min(780px,88vh)] sm:w-[min(1160px,94vw)]"
      noContentOverflow
      content={() => (
        <div className="flex min-h-0 flex-1">
          <div className="flex w-80 shrink-0 flex-col gap-5 overflow-y-auto border-line border-r p-4 text-soft">
            {choices}
          </div>
          <div className="flex min-w-0 flex-1 flex-col">
            {error && (
              <Callout tone="danger" icon role="alert" title={errorTitle} className="m-4 whitespace-pre-line">
                {error}
              </Callout>
            )}
            <div className="min-h-0 flex-1">
              <CodeEditor aria-label={codeLabel} language={language} value={shownText} options={{ readOnly: true }} />
            </div>
          </div>
        </div>
      )}
      footer={() => <CodeFooter code={code} error={error} fileName={fileName} />}
    />
  );
}
