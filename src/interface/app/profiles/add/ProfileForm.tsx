import type { ErrorSchema } from '@rjsf/utils';
import { type ClipboardEvent, type FocusEvent, useMemo, useState } from 'react';
import { formTemplates, formWidgets } from '../../../ui';
import { formValidator } from '../../../ui/forms/formValidator';
import { SchemaForm } from '../../../ui/forms/SchemaForm';
import { ONE_LINE, type ProfileFormErrors } from './findProfileErrors';
import { type ProfileFormData, type ProfileKind, profileForms, uiSchemaOf } from './profileForms';

const ID_PREFIX = 'new-profile';

export interface ProfileFormProps {
  kind: ProfileKind;
  data: ProfileFormData;
  errors: ProfileFormErrors;
  onChange: (data: ProfileFormData) => void;
  onSubmit: () => void;
}

/** The fields of one kind of profile, each with its own error. */
export function ProfileForm({ kind, data, errors, onChange, onSubmit }: ProfileFormProps) {
  const [left, setLeft] = useState<readonly string[]>([]);
  const [refusedPaste, setRefusedPaste] = useState('');
  const extraErrors = useMemo(() => {
    // What is still to be filled in is no error before the user has been there.
    const shown = [...errors].filter(([field]) => data[field] || left.includes(field));
    const messages = new Map([...shown, ...(refusedPaste ? [[refusedPaste, ONE_LINE] as const] : [])]);
    return Object.fromEntries([...messages].map(([field, message]) => [field, { __errors: [message] }])) as ErrorSchema;
  }, [errors, data, left, refusedPaste]);

  /** The field itself would join the lines to one text, which is no key of anybody. */
  function refuseLines(event: ClipboardEvent): void {
    const field = fieldOf(event.target);
    const hasLines = /[\r\n]/.test(event.clipboardData.getData('text/plain').trim());
    setRefusedPaste(hasLines ? field : '');
    if (hasLines) event.preventDefault();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it hears what happens in its fields
    <div onPaste={refuseLines} onBlur={(event: FocusEvent) => setLeft(fields => [...fields, fieldOf(event.target)])}>
      <SchemaForm
        idPrefix={ID_PREFIX}
        schema={profileForms[kind]}
        uiSchema={uiSchemaOf(kind)}
        formData={data}
        onChange={({ formData }) => {
          setRefusedPaste('');
          onChange(formData);
        }}
        onSubmit={onSubmit}
        validator={formValidator}
        widgets={formWidgets}
        templates={formTemplates}
        // The errors come from outside, which also knows the names that are taken.
        noValidate
        extraErrors={extraErrors}
        showErrorList={false}
      >
        {/* The dialog has the button. */}
        <span hidden />
      </SchemaForm>
    </div>
  );
}

function fieldOf(target: EventTarget): string {
  return target instanceof Element ? target.id.replace(`${ID_PREFIX}_`, '') : '';
}
