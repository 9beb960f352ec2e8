/*
 * Asks for the names a new model needs and passes them to onCreate. The form hook checks each text
 * on its own; whether the model can be made is decided by onCreate, and the dialog closes only
 * after it returns true.
 */
import type { DialogControl } from '../../state/dialogs';
import { Button, ModalBase, ModalBody, ModalFooter } from '../../ui';
import type { NewModel } from '../model';
import { NEW_MODEL_FORM_SCHEMA } from './formSchemas';
import { SchemaTextField } from './SchemaTextField';
import { useDesignerForm } from './useDesignerForm';

interface NewModelModalProps extends DialogControl {
  /** Returns whether the model was made. Otherwise the user can correct what is typed. */
  onCreate: (model: NewModel) => boolean;
}

/** Asks for what a new model starts with. */
export function NewModelModal({ isVisible, onClose, onCreate }: NewModelModalProps) {
  const form = useDesignerForm(NEW_MODEL_FORM_SCHEMA);

  function submit(): void {
    // Makes the errors of all fields visible, also of those the user has not visited yet.
    form.touch(...Object.keys(NEW_MODEL_FORM_SCHEMA.properties));
    // The order counts: onCreate runs for valid values only, and when it returns false, the dialog
    // stays open with the typed texts.
    if (form.isValid && onCreate(form.values)) onClose();
  }

  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      onSubmit={submit}
      modalTitle="New Model"
      className="sm:w-140"
      content={() => (
        <ModalBody>
          <SchemaTextField form={form} field="partitionKey" />
          <SchemaTextField form={form} field="sortKey" />
          <SchemaTextField form={form} field="entityTypeAttributeName" />
          <SchemaTextField form={form} field="modelName" />
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={onClose}>Cancel</Button>
          <Button variant="accent" isDisabled={!form.isValid} onClick={submit}>
            New Model
          </Button>
        </ModalFooter>
      )}
    />
  );
}
