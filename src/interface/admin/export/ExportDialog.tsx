/*
 * Frames an export in a modal: the caller's fields and the outcome in the body, a closing button
 * and the export button in the footer. What can be done follows from the state in tableExport,
 * which the caller owns. Once that state is done, the export button and submitting are gone; after
 * a failure both remain, so the user can try again.
 */
import type { ReactNode } from 'react';
import type { DialogControl } from '../../state/dialogs';
import { Button, type Icon, ModalBase, ModalBody, ModalFooter } from '../../ui';
import { ExportOutcome } from './ExportOutcome';
import type { TableExport } from './useTableExport';

export interface ExportDialogProps extends DialogControl {
  title: string;
  tableExport: TableExport;
  /** Absent while something is missing. */
  onExport: (() => void) | undefined;
  icon: Icon;
  /** What closing the dialog does to a running export. */
  stopLabel: string;
  /** Asks what the export needs. */
  children: ReactNode;
}

/** Begins an export and follows it, once to a good end. */
export function ExportDialog(props: ExportDialogProps) {
  const { title, tableExport, onExport, icon, stopLabel, children, isVisible, onClose } = props;
  const { state, cancel } = tableExport;
  const isBusy = state.status === 'running';
  const isDone = state.status === 'done';
  // Closing by the modal or by the button comes through here, so a running export is told to stop
  // first. Cancelling does nothing when no export runs, which makes this right for an idle or
  // finished dialog too.
  function close(): void {
    cancel();
    onClose();
  }
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={close}
      onSubmit={isDone ? undefined : onExport}
      isBusy={isBusy}
      allowCloseWhileBusy
      modalTitle={title}
      className="sm:w-140"
      content={() => (
        <ModalBody>
          {children}
          <ExportOutcome state={state} />
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={close}>{isBusy ? stopLabel : 'Close'}</Button>
          {!isDone && (
            <Button variant="accent" icon={icon} isLoading={isBusy} isDisabled={!onExport} onClick={onExport}>
              Export Table
            </Button>
          )}
        </ModalFooter>
      )}
    />
  );
}
