/*
 * Tests the validator, widgets and templates together by drawing real forms and using them as a
 * user would. `show` renders a form for the given properties and returns a function that reads the
 * data last reported through `onChange`. The validator is then tested by itself, with one schema
 * and a table of data.
 */
import type { RJSFSchema } from '@rjsf/utils';
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { formTemplates } from './formTemplates';
import { formValidator } from './formValidator';
import { formWidgets } from './formWidgets';
import { type FormProps, SchemaForm } from './SchemaForm';

// Otherwise the queries on `screen` would also find the forms of earlier tests.
afterEach(cleanup);

/** Draws a form and returns a way to read its data. */
function show(
  properties: RJSFSchema['properties'],
  formData: object = {},
  { schema, ...props }: Partial<FormProps> = {},
) {
  // The form's data is seen only through this mock, so the returned function gives undefined until
  // a first change.
  const onChange = vi.fn();
  // Extra schema keywords such as `required` are merged into the object schema, and other props
  // come last so that a test can override the defaults.
  render(
    <SchemaForm
      schema={{ type: 'object', properties, ...schema }}
      formData={formData}
      validator={formValidator}
      widgets={formWidgets}
      templates={formTemplates}
      onChange={event => onChange(event.formData)}
      liveValidate
      {...props}
    />,
  );
  return () => onChange.mock.lastCall?.[0];
}

test.each([
  { name: 'number', schema: { type: 'integer' }, value: 5 },
  { name: 'text', schema: { type: 'string' }, value: 'a' },
  { name: 'text area', schema: { type: 'string' }, value: 'a', uiSchema: { field: { 'ui:widget': 'textarea' } } },
] as const)('an emptied $name field takes its property out of the data', async ({ schema, value, ...props }) => {
  const data = show({ field: schema }, { field: value }, props);
  await userEvent.clear(screen.getByRole('textbox', { name: 'field' }));
  // Leaving the field covers controls that report their value on blur.
  await userEvent.tab();
  // `toEqual` treats a property that is undefined like one that is absent.
  expect(data()).toEqual({});
});

test('a choice keeps the type of its value and shows when nothing is chosen', async () => {
  const data = show({ size: { type: 'integer', title: 'Size', enum: [1, 2, 3] } });
  const select = screen.getByRole<HTMLSelectElement>('combobox', { name: 'Size' });
  // Nothing is chosen yet, so the blank entry has to be the current one, not the 1.
  expect(select.value).toBe('');
  await userEvent.selectOptions(select, '2');
  // The option is picked by its text, yet the data has to hold the number from the `enum`.
  expect(data()).toEqual({ size: 2 });
});

test('labels stand above their fields, but beside a check box and never blank', () => {
  show(
    {
      mfa: { type: 'boolean', title: 'Ask for a code' },
      name: { type: 'string', title: 'Name' },
      keyword: { type: 'string', title: ' ', default: 'SET', readOnly: true },
    },
    {},
    { schema: { required: ['name'] } },
  );
  // The first label comes from the check box, the second from FieldTemplate with its mark for
  // required fields. The blank title yields no label element.
  expect([...document.querySelectorAll('label')].map(label => label.textContent)).toEqual(['Ask for a code', 'Name *']);
  // Without a title the control is named by its id, and `readOnly` in the schema disables it.
  expect(screen.getByLabelText<HTMLInputElement>('root_keyword').disabled).toBe(true);
});

test('all errors of a field stand in one line, and the form lists them with the name of the field', async () => {
  show(
    { name: { type: 'string', title: 'Name', minLength: 3 } },
    {},
    {
      // Adds a second error to the same field, beside the one for `minLength`.
      customValidate: (_data, errors) => {
        errors.name?.addError('Taken');
        return errors;
      },
    },
  );
  const field = screen.getByRole('textbox', { name: 'Name' });
  await userEvent.type(field, 'ab');
  // `getByText` throws when nothing matches, so it needs no `expect`. The field shows the bare
  // messages.
  screen.getByText('Enter at least 3 characters, Taken');
  // The pattern leaves the end open because the list joins further errors to this one.
  screen.getByText(/^Name: Enter at least 3 characters/);
  expect(field.ariaInvalid).toBe('true');
});

describe('a list', () => {
  const tags = { tags: { type: 'array', title: 'Tags', items: { type: 'string' } } } as const;

  test('grows and shrinks', async () => {
    const data = show(tags, { tags: ['a', 'b'] });
    await userEvent.click(screen.getAllByRole('button', { name: 'Remove entry' })[0]!);
    expect(data()).toEqual({ tags: ['b'] });
    await userEvent.click(screen.getByRole('button', { name: 'Add' }));
    // Checks the length alone, which leaves open what value a new entry starts with.
    expect(data().tags).toHaveLength(2);
  });

  test('does neither where the form forbids it', () => {
    // These options make the form report that adding and removing aren't possible, and the
    // templates then draw no buttons at all, not even disabled ones.
    show(tags, { tags: ['a'] }, { uiSchema: { tags: { 'ui:options': { addable: false, removable: false } } } });
    expect(screen.queryAllByRole('button', { name: /Add|Remove/ })).toEqual([]);
  });
});

test('a map lets its members be added, named and removed', async () => {
  const data = show({ map: { type: 'object', title: 'Map', additionalProperties: { type: 'string' } } });
  await userEvent.click(screen.getByRole('button', { name: 'Add' }));
  const name = screen.getByRole('textbox', { name: 'Name' });
  await userEvent.clear(name);
  await userEvent.type(name, 'colour');
  // The new name reaches the form on blur, so the field has to be left first.
  await userEvent.tab();
  expect(Object.keys(data().map)).toEqual(['colour']);
  // The button's label contains the member's name, so finding it proves that the rename has
  // reached the template.
  await userEvent.click(screen.getByRole('button', { name: 'Remove colour' }));
  expect(data()).toEqual({ map: {} });
});

describe('the validator', () => {
  // One schema brings together references, alternatives, nested lists and a closed set of
  // properties. The order of the keywords within a field matters, since errors come in that order.
  const schema: RJSFSchema = {
    type: 'object',
    required: ['name'],
    properties: {
      name: { type: 'string', minLength: 2, pattern: '^[a-z]+$' },
      port: { type: ['integer', 'null'], minimum: 1 },
      mode: { enum: ['a', { b: 1 }] },
      rows: { type: 'array', items: { $ref: '#/definitions/row' } },
      value: { anyOf: [{ type: 'string' }, { type: 'object', required: ['x'], properties: { x: { const: 1 } } }] },
      one: { oneOf: [{ type: 'number' }, { type: 'integer' }] },
    },
    additionalProperties: false,
    definitions: { row: { type: 'object', allOf: [{ required: ['id'] }] } },
  };

  // Undefined properties count as absent: `name` is reported as required and `port` isn't checked.
  // The 0.5 is neither whole nor null and is also below 1, hence two errors. For `{ x: 2 }` both
  // alternatives of `value` have one error, and the first wins the tie. The 2 is both a number and
  // an integer, so `oneOf` fails, while 1.5 fits just one.
  test.each([
    { data: { name: 'ab', port: null, mode: { b: 1 }, rows: [{ id: 1 }], value: { x: 1 }, one: 1.5 }, wrong: [] },
    { data: { name: undefined, port: undefined }, wrong: ['.name required'] },
    { data: { name: 'Ä' }, wrong: ['.name minLength', '.name pattern'] },
    { data: { name: 'ab', port: 0.5 }, wrong: ['.port type', '.port minimum'] },
    { data: { name: 'ab', mode: { b: 2 } }, wrong: ['.mode enum'] },
    { data: { name: 'ab', rows: [{ id: 1 }, {}] }, wrong: ['.rows.1.id required'] },
    { data: { name: 'ab', value: { x: 2 } }, wrong: ['.value type'] },
    { data: { name: 'ab', one: 2 }, wrong: ['.one oneOf'] },
    { data: { name: 'ab', other: 1 }, wrong: ['.other false schema'] },
  ])('finds $wrong in $data', ({ data, wrong }) => {
    const { errors } = formValidator.validateFormData(data, schema);
    expect(errors.map(({ property, name }) => `${property} ${name}`)).toEqual(wrong);
    // The short check has to agree with the full one.
    expect(formValidator.isValid(schema, data, schema)).toBe(wrong.length === 0);
  });

  test('refuses a schema that demands what it cannot check', () => {
    // Even empty data, which breaks no rule, has to throw, and the message names the keyword.
    expect(() => formValidator.validateFormData({}, { propertyNames: { maxLength: 3 } })).toThrow('propertyNames');
  });
});
