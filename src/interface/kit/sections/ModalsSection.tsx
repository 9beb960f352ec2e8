/*
 * Shows three dialogs and the close buttons in their sizes. One state value names which of the
 * rename and the long dialog is open, so these two can't be open together. The delete confirmation
 * has a flag of its own and is opened from within the rename dialog, which stays open meanwhile.
 * The form values, the busy flag and the submit count live in the section, not in the dialogs.
 */
import { useState } from 'react';
import { Button, Callout, CloseButton, DropdownMenu, Input, ModalBase, ModalBody, ModalFooter, Select } from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * The names serve as both value and label, since the select in the dialog takes option objects.
 */
const regions = ['eu-west-1', 'us-east-1'].map(value => ({ value, label: value }));

export function ModalsSection() {
  // Holds "rename", "long" or undefined for none. The strings must equal those compared in
  // isVisible, as the plain string type would not catch a misspelt one.
  const [open, setOpen] = useState<string>();
  // Kept apart from open because setting open to another name would hide the rename dialog beneath
  // the confirmation.
  const [isConfirming, setConfirming] = useState(false);
  // The Work button toggles this to imitate a running task. It reaches the dialog as isBusy, the
  // accent button as isLoading, and also decides whether the callout is shown. As it lives here,
  // closing a dialog does not reset it.
  const [isBusy, setBusy] = useState(false);
  // Lives in the section, so a name typed into the dialog is still there when the dialog is opened
  // again.
  const [name, setName] = useState('orders');
  const [region, setRegion] = useState('eu-west-1');
  const [submitted, setSubmitted] = useState(0);
  const close = () => setOpen(undefined);
  // Serves both the dialog's onSubmit and the click on its Rename button. It only raises the count
  // and leaves the dialog open, so several submits in a row can be watched in the output.
  const submit = () => setSubmitted(submitted + 1);

  // In the confirmation, Cancel and Delete do the same: they clear its flag and return to the
  // rename dialog without removing anything. The long dialog fills its body with 60 lines,
  // numbered from 1 although the index starts at 0, so that its content outgrows the window and
  // has to scroll.
  return (
    <Section title="Modals">
      <Sample name="dialogs">
        <Button size="xs" onClick={() => setOpen('rename')}>
          Rename
        </Button>
        <Button size="xs" onClick={() => setOpen('long')}>
          A long one
        </Button>
        <DropdownMenu items={[{ label: 'Rename…', onSelect: () => setOpen('rename') }]}>
          <Button size="xs">From a menu</Button>
        </DropdownMenu>
        <output className="text-soft">Submitted: {submitted}</output>
      </Sample>
      <Sample name="close buttons">
        {(['xs', 'sm', 'md', 'lg'] as const).map(size => (
          <CloseButton key={size} size={size} label={`Close ${size}`} />
        ))}
        <span className="flex rounded-field bg-bubble p-2">
          <CloseButton size="xs" theme="dark" label="Close the bubble" />
        </span>
      </Sample>

      <ModalBase
        modalTitle="Rename the model"
        isVisible={open === 'rename'}
        onClose={close}
        onSubmit={submit}
        isBusy={isBusy}
        content={() => (
          <ModalBody>
            <Input label="New name" value={name} onChange={setName} hint="Letters, digits and dashes." />
            <Select label="Region" options={regions} value={region} onChange={setRegion} />
            <DropdownMenu items={[{ label: 'Keep a copy' }, { label: 'Replace' }]} aria-label="Old model">
              <Button className="self-start">Old model</Button>
            </DropdownMenu>
            {isBusy && <Callout>The dialog stays open while it works.</Callout>}
          </ModalBody>
        )}
        footer={() => (
          <ModalFooter
            start={
              <Button variant="danger" onClick={() => setConfirming(true)}>
                Delete…
              </Button>
            }
          >
            <Button onClick={() => setBusy(!isBusy)}>{isBusy ? 'Stop' : 'Work'}</Button>
            <Button variant="accent" onClick={submit} isLoading={isBusy}>
              Rename
            </Button>
          </ModalFooter>
        )}
      />
      <ModalBase
        modalTitle="Delete the model?"
        className="sm:w-96"
        isVisible={isConfirming}
        onClose={() => setConfirming(false)}
        content={() => <ModalBody>The model orders and its 12 entities are gone for good.</ModalBody>}
        footer={() => (
          <ModalFooter>
            <Button onClick={() => setConfirming(false)}>Cancel</Button>
            <Button variant="danger" onClick={() => setConfirming(false)}>
              Delete
            </Button>
          </ModalFooter>
        )}
      />
      <ModalBase
        modalTitle="Statements of the batch that ran against production / eu-west-1 / orders a moment ago"
        className="sm:w-160"
        isVisible={open === 'long'}
        onClose={close}
        content={() => (
          <ModalBody>
            {Array.from({ length: 60 }, (_, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
              <p key={index}>Statement {index + 1} changed one item.</p>
            ))}
          </ModalBody>
        )}
        footer={() => (
          <ModalFooter>
            <Button onClick={close}>Close</Button>
          </ModalFooter>
        )}
      />
    </Section>
  );
}
