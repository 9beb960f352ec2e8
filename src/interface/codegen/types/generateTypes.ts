import type { LanguageName, RendererOptions } from 'quicktype-core';
import type { Item, LosslessValue } from '../../../shared/values';
import type { TypesRequest } from './writeTypes';
import type { TypesReply } from './writeTypes.worker';
import TypesWorker from './writeTypes.worker?worker';

/** Types that fit all the items, as source text of the language. Nothing when there are no items. */
export async function generateTypes<Language extends LanguageName>(
  values: readonly LosslessValue[],
  language: Language,
  options: Partial<RendererOptions<Language>> = {},
): Promise<string> {
  const items = values.filter(isItem);
  if (items.length === 0) return '';
  // Thousands of items take their time, and the library is large.
  const worker = new TypesWorker();
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<TypesReply>) =>
        'text' in data ? resolve(data.text) : reject(new Error(data.failure));
      worker.onerror = () => reject(new Error('The type generator did not start. Restart Sorvanta and try again.'));
      worker.postMessage({ items, language, options } satisfies TypesRequest<Language>);
    });
  } finally {
    worker.terminate();
  }
}

function isItem(value: LosslessValue): value is Item {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
