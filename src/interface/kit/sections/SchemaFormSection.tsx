/*
 * Renders two forms from JSON schemas with the kit's own widgets and templates: a flat profile and
 * a nested list of update expressions. Each form is controlled: its onChange puts the whole form
 * data into state, which goes back in as formData. The same data is printed as JSON below the
 * fields, so the effect of defaults and edits can be read directly.
 */
import type { RJSFSchema } from '@rjsf/utils';
import { useState } from 'react';
import { formTemplates, formWidgets } from '../../ui';
import { formValidator } from '../../ui/forms/formValidator';
import { SchemaForm } from '../../ui/forms/SchemaForm';
import { Sample, Section } from '../Sample';

/**
 * The keys of properties become the keys of the form data, and required refers to them by those
 * names. A renamed key has to be changed in required and in the uiSchema as well.
 */
const profile: RJSFSchema = {
  type: 'object',
  description: 'The sections are appended to your AWS files.',
  required: ['profileName', 'accessKey'],
  properties: {
    profileName: { type: 'string', title: 'Profile Name', minLength: 2 },
    accessKey: { type: 'string', title: 'Access Key ID', description: 'From the security credentials page.' },
    secret: { type: 'string', title: 'Secret Access Key' },
    region: { type: 'string', title: 'Default Region', enum: ['us-east-1', 'eu-west-1'], default: 'us-east-1' },
    sessionHours: { type: 'integer', title: 'Session Hours', minimum: 1 },
    mfa: { type: 'boolean', title: 'Ask for a one-time code' },
  },
};

/**
 * Builds one alternative of the update list. The keyword becomes the title and also the default of
 * a read-only expression field, so it ends up in the data: clause('REMOVE', …) yields entries with
 * expression "REMOVE" and a path. The title of that field is a single space, so no words stand
 * above it. Since rest is spread last, a key named expression in it would replace the built one.
 */
const clause = (keyword: string, rest: RJSFSchema['properties']): RJSFSchema => ({
  type: 'object',
  title: keyword,
  properties: { expression: { type: 'string', title: ' ', default: keyword, readOnly: true }, ...rest },
});

/**
 * Choices are nested here: each update is either a SET or a REMOVE, and the value of a SET is in
 * turn a string, a number or a map of strings.
 */
const operation: RJSFSchema = {
  type: 'object',
  properties: {
    updates: {
      type: 'array',
      title: 'Update Expressions',
      description: 'What changes in the item.',
      items: {
        anyOf: [
          clause('SET', {
            path: { type: 'string', title: 'Path' },
            value: {
              title: 'Value',
              anyOf: [
                { type: 'string', title: 'String' },
                { type: 'number', title: 'Number' },
                { type: 'object', title: 'Map', additionalProperties: { type: 'string' } },
              ],
            },
          }),
          clause('REMOVE', { path: { type: 'string', title: 'Path' } }),
        ],
      },
    },
  },
};

const controls = { widgets: formWidgets, templates: formTemplates, validator: formValidator, liveValidate: true };
/**
 * The key must be the property name in the profile schema; it gives that one field the password
 * widget.
 */
const uiSchema = { secret: { 'ui:widget': 'password' } };

export function SchemaFormSection() {
  // Invalid from the start: "x" has one character where minLength asks for 2, and the required
  // accessKey is absent. With live validation on, the errors can be seen without submitting.
  const [data, setData] = useState<object>({ profileName: 'x' });
  const [changes, setChanges] = useState<object>({ updates: [{ expression: 'SET', path: 'total' }] });
  // Both forms are on the same page, so each has its own idPrefix to keep the ids of their fields
  // apart. The second one also turns the error list off.
  return (
    <Section title="Schema forms">
      <Sample name="profile">
        <SchemaForm
          {...controls}
          idPrefix="profile"
          schema={profile}
          uiSchema={uiSchema}
          formData={data}
          onChange={event => setData(event.formData)}
          className="w-96"
        >
          <output className="font-code text-bar">{JSON.stringify(data)}</output>
        </SchemaForm>
      </Sample>
      <Sample name="operation">
        <SchemaForm
          {...controls}
          idPrefix="operation"
          schema={operation}
          formData={changes}
          onChange={event => setChanges(event.formData)}
          showErrorList={false}
          className="w-120"
        >
          <output className="font-code text-bar">{JSON.stringify(changes)}</output>
        </SchemaForm>
      </Sample>
    </Section>
  );
}
