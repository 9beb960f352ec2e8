import type { ItemPath } from '../../../shared/values';

/** A path as the user reads it and filters take it: orders[0]["unit price"]. */
export function formatJsonPath(path: ItemPath): string {
  return path
    .map((step, index) => {
      if (typeof step === 'number') return `[${step}]`;
      if (!/^[A-Za-z_]\w*$/.test(step)) return `[${JSON.stringify(step)}]`;
      return index === 0 ? step : `.${step}`;
    })
    .join('');
}
