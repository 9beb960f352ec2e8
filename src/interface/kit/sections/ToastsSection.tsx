/*
 * Raises toasts of each kind, plain or with a button, and shows them together with an open dialog.
 * Toasts are raised and dismissed by function calls, not by state in this section, and the
 * container for them is mounted once at its end, outside the dialog.
 */
import { useState } from 'react';
import {
  Button,
  DropdownMenu,
  dismissToast,
  ModalBase,
  ModalBody,
  ModalFooter,
  showToast,
  ToastContainer,
  type ToastKind,
} from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * Each kind serves as key and text of its button and as the option handed to showToast.
 */
const kinds: ToastKind[] = ['success', 'info', 'warning', 'error'];

export function ToastsSection() {
  const [details, setDetails] = useState(0);
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);

  // Called from the section and from the dialog's Export button. Both calls use the fixed id
  // "export-failed", so they refer to one and the same toast. The content is JSX because it holds
  // a button, whose click raises the count printed in the section.
  function showError() {
    showToast(
      <>
        <div className="font-semibold">Export failed</div>
        The file could not be written: no space is left on the device.
        <div className="mt-2">
          <Button size="xs" onClick={() => setDetails(details + 1)}>
            Show Error Details
          </Button>
        </div>
      </>,
      { id: 'export-failed', kind: 'error' },
    );
  }

  // "Dismiss all" wraps its call in an arrow function so that the click event is not passed to
  // dismissToast as an argument. Export in the dialog raises the error but does not close the
  // dialog, so the toast and the dialog can be tried together.
  return (
    <Section title="Toasts and dialogs">
      <Sample name="toasts">
        {kinds.map(kind => (
          <Button key={kind} size="xs" onClick={() => showToast(`A toast of the kind ${kind}.`, { kind })}>
            {kind}
          </Button>
        ))}
        <Button size="xs" onClick={showError}>
          with a button
        </Button>
        <Button size="xs" variant="ghost" onClick={() => dismissToast()}>
          Dismiss all
        </Button>
        <output className="text-soft">Details shown: {details}</output>
      </Sample>
      <Sample name="over a dialog">
        <Button size="xs" onClick={() => setOpen(true)}>
          Open a dialog
        </Button>
      </Sample>
      <ModalBase
        modalTitle="Export"
        isVisible={isOpen}
        onClose={close}
        content={() => (
          <ModalBody>
            <p>A toast stays in sight and can be clicked while this dialog is open.</p>
            <DropdownMenu items={[{ label: 'JSON' }, { label: 'CSV' }]} aria-label="Format">
              <Button className="self-start">Format</Button>
            </DropdownMenu>
          </ModalBody>
        )}
        footer={() => (
          <ModalFooter start="2 files">
            <Button onClick={close}>Cancel</Button>
            <Button variant="accent" onClick={showError}>
              Export
            </Button>
          </ModalFooter>
        )}
      />
      <ToastContainer />
    </Section>
  );
}
