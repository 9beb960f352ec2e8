import type { LanguageName, RendererOptions } from 'quicktype-core';
// The library's main module brings along what only runs outside a page.
import { InputData, jsonInputForTargetLanguage } from 'quicktype-core/dist/esm/input/Inputs.js';
import { quicktype } from 'quicktype-core/dist/esm/Run.js';
import { type Item, normalizeItem } from '../../../shared/values';
import { distinctShapes } from './distinctShapes';
import { plainJsonOf } from './plainJsonOf';
import { targetLanguage } from './targetLanguage';

export interface TypesRequest<Language extends LanguageName = LanguageName> {
  items: readonly Item[];
  language: Language;
  options: Partial<RendererOptions<Language>>;
}

/** Types that fit all the items, of which there is at least one. */
export async function writeTypes({ items, language, options }: TypesRequest): Promise<string> {
  const input = jsonInputForTargetLanguage(language);
  const samples = distinctShapes(items.map(item => typeSample(item, language)));
  const attributes = new Set(samples.flatMap(sample => Object.keys(sample as object)));
  await input.addSource({ name: 'SorvantaGeneratedType', samples: samples.map(sample => JSON.stringify(sample)) });
  const inputData = new InputData();
  inputData.addInput(input);
  const { lines } = await quicktype({
    inputData,
    lang: targetLanguage(language),
    rendererOptions: options,
    fixedTopLevels: true,
    // Beyond that number the library takes the items themselves for maps, which have no type of their own.
    inferMaps: attributes.size <= 500,
    // A text is a text for whoever reads the table, whatever it looks like.
    inferEnums: false,
    inferDateTimes: false,
    inferUuids: false,
    inferIntegerStrings: false,
    inferBooleanStrings: false,
  });
  return lines.join('\n');
}

/** What binary data counts as where the AWS library refuses to read it into a text: any value, or nothing to read. */
const BINARY_SAMPLES: Partial<Record<LanguageName, () => null | undefined>> = {
  go: () => null,
  rust: () => undefined,
};

/** The item as a program reads it from its table. */
function typeSample(item: Item, language: LanguageName): unknown {
  return plainJsonOf({ $map: normalizeItem(item) }, BINARY_SAMPLES[language]);
}
