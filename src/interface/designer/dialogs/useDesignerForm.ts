/*
 * Keeps the texts of a form in state and works out the errors from them on each render, so the two
 * cannot drift apart. Touched fields are tracked separately: they decide when an error is shown,
 * not whether the form is valid.
 */
import { useState } from 'react';
import { checkSchemaField, type DesignerFormSchema } from './formSchemas';

export interface DesignerForm<Field extends string> {
  readonly schema: DesignerFormSchema<Field>;
  readonly values: Readonly<Record<Field, string>>;
  readonly errors: Readonly<Partial<Record<Field, string>>>;
  readonly isValid: boolean;
  /** The error of a field shows once the user has left it. */
  readonly touched: ReadonlySet<string>;
  readonly change: (field: Field, value: string) => void;
  readonly touch: (...fields: string[]) => void;
}

/** Keeps the texts of a small form and checks them. */
export function useDesignerForm<Field extends string>(
  schema: DesignerFormSchema<Field>,
  /** For what no schema can say. */
  check: (field: Field, value: string) => string | undefined = () => undefined,
): DesignerForm<Field> {
  const fields = Object.keys(schema.properties) as Field[];
  const [values, setValues] = useState(
    () => Object.fromEntries(fields.map(field => [field, ''])) as Record<Field, string>,
  );
  const [touched, setTouched] = useState<ReadonlySet<string>>(new Set());
  const errors = Object.fromEntries(
    fields.flatMap(field => {
      // The schema goes first, so the extra check sees only values that the schema accepts.
      const error = checkSchemaField(schema, field, values[field]) ?? check(field, values[field]);
      return error === undefined ? [] : [[field, error]];
    }),
  ) as Partial<Record<Field, string>>;
  return {
    schema,
    values,
    errors,
    isValid: Object.keys(errors).length === 0,
    touched,
    // Builds on the latest state, so two changes in one event do not overwrite each other.
    change: (field, value) => setValues(values => ({ ...values, [field]: value })),
    // A new set is needed, since React would skip the render for the same one.
    touch: (...fields) => setTouched(touched => new Set([...touched, ...fields])),
  };
}
