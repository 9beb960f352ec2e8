import type { LanguageName, RendererOptions } from 'quicktype-core';
// The library's main module brings along what only runs outside a page.
import { InputData, jsonInputForTargetLanguage } from 'quicktype-core/dist/esm/input/Inputs.js';
import { quicktype } from 'quicktype-core/dist/esm/Run.js';
import { type Item, normalizeItem } from '../../../shared/values';
import { GoLanguage } from './goLanguage';
import { plainJsonOf } from './plainJsonOf';

export interface TypesRequest<Language extends LanguageName = LanguageName> {
  items: readonly Item[];
  language: Language;
  options: Partial<RendererOptions<Language>>;
}

/** Types that fit all the items, of which there is at least one. */
export async function writeTypes({ items, language, options }: TypesRequest): Promise<string> {
  const input = jsonInputForTargetLanguage(language);
  await input.addSource({ name: 'SorvantaGeneratedType', samples: items.map(typeSampleJson) });
  const inputData = new InputData();
  inputData.addInput(input);
  const { lines } = await quicktype({
    inputData,
    lang: language === 'go' ? new GoLanguage() : language,
    rendererOptions: options,
    fixedTopLevels: true,
    // A text is a text for whoever reads the table, whatever it looks like.
    inferEnums: false,
    inferDateTimes: false,
    inferUuids: false,
    inferIntegerStrings: false,
    inferBooleanStrings: false,
  });
  return lines.join('\n');
}

/** The item as a program reads it from its table. */
function typeSampleJson(item: Item): string {
  return JSON.stringify(plainJsonOf({ $map: normalizeItem(item) }), null, 2);
}
