import type { FieldTemplateProps, ObjectFieldTemplateProps, UiSchema } from '@rjsf/utils';
import { useMemo } from 'react';
import { formTemplates } from '../../../../ui';
import { formValidator } from '../../../../ui/forms/formValidator';
import { SchemaForm } from '../../../../ui/forms/SchemaForm';
import type { OperationFormData, OperationTable, OperationType } from '../../request/OperationFormData';
import { operationSchema } from './operationSchemas';
import { validateOperationForm } from './validateOperationForm';
import { valueWidgets } from './valueWidgets';

/** A group here is the choice of the list above it, which already names it. */
const templates = {
  ...formTemplates,
  // A choice is always made.
  FieldTemplate: (props: FieldTemplateProps) => (
    <formTemplates.FieldTemplate {...props} required={props.required === true && !props.schema.anyOf} />
  ),
  ObjectFieldTemplate: (props: ObjectFieldTemplateProps) => <formTemplates.ObjectFieldTemplate {...props} title="" />,
};

const hidden = { 'ui:widget': 'hidden' };
const uiSchema: UiSchema = {
  item: { 'ui:widget': 'jsonEditor' },
  updateExpressions: {
    items: {
      expression: hidden,
      value: { sign: hidden },
      // A screen reader would hear the name of the list.
      values: { items: { 'ui:title': 'Element' } },
    },
  },
  conditionExpressions: { items: { expression: hidden } },
};

export interface OperationFormProps {
  type: OperationType;
  table: OperationTable;
  form: OperationFormData;
  onChange: (form: OperationFormData) => void;
}

/** Everything that the write of a single item can say. */
export function OperationForm({ type, table, form, onChange }: OperationFormProps) {
  const schema = useMemo(() => operationSchema(type, table), [type, table]);
  return (
    <SchemaForm
      // Each operation has fields of its own.
      key={type}
      idPrefix="operation"
      // The names of attributes have small letters too.
      className="[&_label]:normal-case [&_label]:tracking-normal"
      schema={schema}
      uiSchema={uiSchema}
      formData={form}
      onChange={({ formData }) => onChange(formData)}
      customValidate={(data, errors) => validateOperationForm(data, errors, { type, table })}
      validator={formValidator}
      widgets={valueWidgets}
      templates={templates}
      liveValidate
      // Without it, another choice would leave the fields empty that tell what was chosen.
      experimental_defaultFormStateBehavior={{ mergeDefaultsIntoFormData: 'useDefaultIfFormDataUndefined' }}
      showErrorList={false}
    >
      {/* The screen has the button. */}
      <span hidden />
    </SchemaForm>
  );
}
