// The package's own entry also loads its test helpers, which need a validator that Sorvanta doesn't use.
export { default as SchemaForm, type FormProps } from '@rjsf/core/lib/components/Form.js';
