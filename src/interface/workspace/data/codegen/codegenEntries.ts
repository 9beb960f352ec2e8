/*
 * Makes the menu entries that turn rows into code in some language and copy it. Each entry runs
 * its generator only when chosen, and a failure ends as a notification.
 */
import type { Item } from '../../../../shared/values';
import { generateTypes, goTypes, pythonTypes, rustTypes, typeScriptTypes } from '../../../codegen';
import { copyText } from '../../../state/copyText';
import { notifyError } from '../../../state/Notifications';
import type { MenuEntry } from '../../../ui';
import { generateGraphQLSchema } from './generateGraphQLSchema';

/**
 * The keys are the labels in the menu, in this order. A generator may answer at once or with a
 * promise, since the caller awaits either.
 */
const GENERATORS: Record<string, (items: Item[]) => string | Promise<string>> = {
  'GraphQL Schema': generateGraphQLSchema,
  'JSON Schema': async items => (await import('./generateJsonSchema')).generateJsonSchema(items),
  'Golang Struct': goTypes,
  'Typescript Types': typeScriptTypes,
  'Java Classes': items => generateTypes(items, 'java'),
  'Rust Structs': rustTypes,
  'Swift Classes': items => generateTypes(items, 'swift'),
  'Python Classes': pythonTypes,
};

/** Each copies code that describes the rows. */
export function codegenEntries(rows: readonly Item[]): MenuEntry[] {
  return Object.entries(GENERATORS).map(([label, generate]) => ({
    label,
    async onSelect() {
      try {
        // The generator gets its own array, as `rows` is read-only. A refusal for want of items
        // and a failed copy both land in the catch below.
        await copyText(await generate([...rows]));
      } catch (error) {
        notifyError(error, 'Generation failed');
      }
    },
  }));
}
