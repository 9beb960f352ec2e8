import type { LosslessValue } from '../../../shared/values';
import type { TypesGenerator } from './codeTargets';

/** Types that fit the items, to stand in the middle of a snippet. Empty when they fail: the snippet works without them. */
export async function typesOfItems(generate: TypesGenerator, items: readonly LosslessValue[]): Promise<string> {
  try {
    return cleanGeneratedTypes(await generate(items));
  } catch (error) {
    console.warn('Failed to generate types for codegen', error);
    return '';
  }
}

/** Without its comments and without what the snippet has at its own beginning. */
function cleanGeneratedTypes(text: string): string {
  return text
    .split('\n')
    .filter(line => !/^(\/\/|#(?!\[)|extern |use )/.test(line))
    .join('\n')
    .replace('package main', '')
    .trim();
}
