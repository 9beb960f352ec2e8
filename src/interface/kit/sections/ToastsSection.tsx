import { useState } from 'react';
import { Dialog, DialogTrigger } from 'react-aria-components/Dialog';
import { Modal, ModalOverlay } from 'react-aria-components/Modal';
import {
  Button,
  DropdownMenu,
  dismissToast,
  ModalBody,
  ModalFooter,
  showToast,
  ToastContainer,
  type ToastKind,
} from '../../ui';
import { Sample, Section } from '../Sample';

const kinds: ToastKind[] = ['success', 'info', 'warning', 'error'];

export function ToastsSection() {
  const [details, setDetails] = useState(0);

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
        <DialogTrigger>
          <Button size="xs">Open a dialog</Button>
          <ModalOverlay className="fixed inset-0 flex items-center justify-center bg-black/30">
            <Modal className="w-[440px] rounded-panel bg-raised shadow-modal">
              <Dialog aria-label="Export" className="outline-none">
                {({ close }) => (
                  <>
                    <ModalBody>
                      <p>A toast stays in sight and can be clicked while this dialog is open.</p>
                      <DropdownMenu items={[{ label: 'JSON' }, { label: 'CSV' }]} aria-label="Format">
                        <Button className="self-start">Format</Button>
                      </DropdownMenu>
                    </ModalBody>
                    <ModalFooter start="2 files">
                      <Button onClick={close}>Cancel</Button>
                      <Button variant="accent" onClick={showError}>
                        Export
                      </Button>
                    </ModalFooter>
                  </>
                )}
              </Dialog>
            </Modal>
          </ModalOverlay>
        </DialogTrigger>
      </Sample>
      <ToastContainer />
    </Section>
  );
}
