import type { Item } from '../../../../shared/values';
import { notifyError } from '../../../state/Notifications';
import type { MenuEntry } from '../../../ui';
import { copyText } from '../../editor/copyText';
import { plainItemOf } from '../../paths/plainItemOf';
import { generateGraphQLSchema } from './generateGraphQLSchema';

const GENERATORS: Record<string, (items: Item[]) => string | Promise<string>> = {
  'GraphQL Schema': generateGraphQLSchema,
  'JSON Schema': async items => (await import('./generateJsonSchema')).generateJsonSchema(items),
};

/** Each copies code that describes the rows that are chosen by then. */
export function codegenEntries(chosenRows: () => Item[]): MenuEntry[] {
  return Object.entries(GENERATORS).map(([label, generate]) => ({
    label,
    async onSelect() {
      try {
        await copyText(await generate(chosenRows().map(plainItemOf)));
      } catch (error) {
        notifyError(error, 'Generation failed');
      }
    },
  }));
}
