/*
 * Draws one field of a schema form: the labels come from the schema, the text and the error from
 * the form, and edits go back to it.
 */
import { Input } from '../../ui';
import type { DesignerForm } from './useDesignerForm';

interface SchemaTextFieldProps<Field extends string> {
  form: DesignerForm<Field>;
  field: Field;
}

export function SchemaTextField<Field extends string>({ form, field }: SchemaTextFieldProps<Field>) {
  const { title, description } = form.schema.properties[field];
  // An untouched field shows its description even if it has an error already.
  const error = form.touched.has(field) ? form.errors[field] : undefined;
  return (
    <Input
      label={title}
      hint={error ?? description}
      isInvalid={error !== undefined}
      isRequired={form.schema.required.includes(field)}
      value={form.values[field]}
      onChange={value => form.change(field, value)}
      onBlur={() => form.touch(field)}
      inputProps={{ spellCheck: false, autoComplete: 'off' }}
    />
  );
}
