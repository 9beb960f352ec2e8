import { createSchema } from 'genson-js';
import type { Item } from '../../../../shared/values';
import { plainJsonOf } from '../../../codegen';

/** What a program may expect of a list of such items. */
export function generateJsonSchema(items: readonly Item[]): string {
  return JSON.stringify(createSchema(items.map(item => plainJsonOf({ $map: item }))), null, 2);
}
