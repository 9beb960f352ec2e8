/*
 * Validates form data by walking schema and value together. `findErrors` takes the keywords of a
 * schema one by one and looks each up in `demands` and `parts`; the latter call back into it for
 * inner schemas. The errors found are then turned into the form library's shape, except in
 * `isValid`, which needs just their number.
 */
import {
  createErrorHandler,
  type ErrorSchema,
  findSchemaDefinition,
  getDefaultFormState,
  type RJSFSchema,
  type RJSFValidationError,
  toErrorSchema,
  unwrapErrorHandler,
  type ValidatorType,
  validationDataMerge,
} from '@rjsf/utils';
import { isBlank } from './isBlank';
import { demands, type Path, parts, type Schema, type SchemaError } from './schemaKeywords';

/** Keywords that describe a field and demand nothing. */
const descriptions = new Set([
  '$id',
  '$schema',
  'title',
  'description',
  'default',
  'definitions',
  'examples',
  'format',
  'readOnly',
]);

/**
 * Checks the data of schema forms. It reads the schema each time, where the usual validators turn it into code first,
 * which the policy of the page forbids.
 */
export const formValidator: ValidatorType = {
  validateFormData(formData, schema, customValidate, transformErrors, uiSchema) {
    // `this` has to be the validator, so the method can't be passed around on its own.
    const found = this.rawValidation<RJSFValidationError>(schema, formData).errors ?? [];
    const errors = transformErrors?.(found, uiSchema) ?? found;
    const errorSchema: ErrorSchema = toErrorSchema(errors);
    if (!customValidate) return { errors, errorSchema };
    // The last argument includes undefined values, so that `customValidate` finds an error handler
    // even for a property not yet filled in.
    const data = getDefaultFormState(this, schema, formData, schema, true);
    const handler = customValidate(data, createErrorHandler(data), uiSchema, errorSchema);
    return validationDataMerge({ errors, errorSchema }, unwrapErrorHandler(handler));
  },
  isValid: (schema, formData, rootSchema) => findErrors(schema, formData, rootSchema).length === 0,
  rawValidation: <Result>(schema: RJSFSchema, formData: unknown) => ({
    errors: findErrors(schema, formData, schema).map(toFormError) as Result[],
  }),
};

/**
 * Returns errors whose paths start with `path`. Inner calls start at their own value and each
 * level puts its part in front: `id` becomes `1, id` and then `rows, 1, id`.
 */
function findErrors(schema: Schema, value: unknown, root: RJSFSchema, path: Path = []): SchemaError[] {
  if (typeof schema === 'boolean')
    return schema ? [] : [{ keyword: 'false schema', path, message: 'Not allowed here' }];
  // The reference replaces the whole schema: keywords beside `$ref` aren't looked at.
  if (schema.$ref) return findErrors(findSchemaDefinition(schema.$ref, root), value, root, path);
  const find = (inner: Schema, member: unknown, below: Path = []) => findErrors(inner, member, root, below);
  return Object.keys(schema).flatMap(keyword => {
    const message = demands[keyword]?.(schema, value);
    const errors = message
      ? [{ keyword, path: [], title: schema.title, message }]
      : parts[keyword]?.(schema, value, find);
    // A keyword that nobody checks must not pass as fulfilled. The error comes up when the walk
    // reaches that schema, whatever the value is.
    if (!errors && !(keyword in demands) && !descriptions.has(keyword))
      throw new Error(`Unknown schema keyword: ${keyword}`);
    return (errors ?? []).map(error => ({ ...error, path: [...path, ...error.path] }));
  });
}

/**
 * The path `rows, 1, id` becomes `.rows.1.id`, from which `toErrorSchema` finds the field. An
 * untitled root has neither title nor path, so its message stands alone.
 */
function toFormError({ keyword, path, title, message }: SchemaError): RJSFValidationError {
  const name = isBlank(title) ? path.at(-1) : title;
  return {
    name: keyword,
    property: `.${path.join('.')}`,
    message,
    stack: name === undefined ? message : `${name}: ${message}`,
  };
}
