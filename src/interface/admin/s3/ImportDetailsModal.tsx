/*
 * Shows the description of one import as read-only JSON, with its status in the title. What the
 * hook returns decides the content: a spinner while there is no result, an alert for a failed
 * request or a failed import, and a warning when single items had errors. These are independent,
 * so an import that failed at AWS shows its alert above the full data.
 */
import { countOf } from '../../../shared/text/countOf';
import type { DialogControl } from '../../state/dialogs';
import { Callout, CodeEditor, ModalBase, ModalBody, PanelFrame, Spinner } from '../../ui';
import { useImportDetails } from './useImportDetails';

export interface ImportDetailsModalProps extends DialogControl {
  /**
   * Together with the profile this is what the hook needs to ask for the import.
   */
  importArn: string;
  profile: string;
}

/** Follows an import from S3. */
export function ImportDetailsModal({ importArn, profile, isVisible, onClose }: ImportDetailsModalProps) {
  const result = useImportDetails(importArn, profile, isVisible);
  // The result may lack data altogether, hence the check before reading it.
  const data = result && 'data' in result ? result.data : undefined;
  // The empty object lets the title and the callouts work before there is data: status and failure
  // are then undefined and the error count is 0, so neither callout appears on their account.
  const { ImportStatus: status, FailureMessage: failure, ErrorCount = 0 } = data?.ImportTableDescription ?? {};
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      modalTitle={status ? `Import details: ${status}` : 'Import details'}
      className="h-[min(720px,85vh)] sm:w-[min(860px,94vw)]"
      noContentOverflow
      content={() => (
        <ModalBody className="min-h-0 flex-1">
          {!result && <Spinner label="Loading..." />}
          {(result?.error || failure) && (
            <Callout tone="danger" icon role="alert">
              {result?.error ?? `AWS failure: ${failure}`}
            </Callout>
          )}
          {ErrorCount > 0 && (
            <Callout tone="warning" icon role="status">
              AWS reports {countOf(ErrorCount, 'error')}: not all items were imported. The CloudWatch log of the import
              names them.
            </Callout>
          )}
          {data && (
            <PanelFrame className="min-h-0 flex-1">
              <CodeEditor
                language="json"
                aria-label="Import details"
                value={JSON.stringify(data, null, 2)}
                options={{ readOnly: true }}
              />
            </PanelFrame>
          )}
        </ModalBody>
      )}
      footer={() => null}
    />
  );
}
