import { PlaceholderAllocator } from '../../../utils/PlaceholderAllocator';
import type { CodeData } from './CodeValue';

const LIST_INDEXES = /\[\d+\]/g;

/** Takes every path, also one that is still being typed: the request is shown as far as it goes. */
export class ExpressionPlaceholders extends PlaceholderAllocator<CodeData> {
  override path(text = ''): string {
    return text
      .split('.')
      .filter(segment => segment !== '')
      .map(segment => {
        const name = withoutIndexes(segment);
        return this.name(name) + segment.slice(name.length);
      })
      .join('.');
  }
}

/** What the placeholders of values at the path are called. */
export function valueNameOf(path = ''): string {
  return withoutIndexes(path).replaceAll('.', '_');
}

function withoutIndexes(path: string): string {
  return path.replace(LIST_INDEXES, '');
}
