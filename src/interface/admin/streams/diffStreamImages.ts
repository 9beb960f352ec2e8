import { attributeValuesEqual, type Item, isPlainMap, type LosslessValue } from '../../../shared/values';

export interface StreamImageChange {
  /** The name of an attribute, or of a member of a map behind a dot. */
  path: string;
  kind: 'added' | 'removed' | 'changed' | 'unchanged';
  before?: LosslessValue | undefined;
  after?: LosslessValue | undefined;
}

/** Compares an item before and after a change, by the names of its attributes and so many levels of maps below. */
export function diffStreamImages(before: Item = {}, after: Item = {}, depth = 1): StreamImageChange[] {
  const names = [...new Set([...Object.keys(before), ...Object.keys(after)])].sort();
  return names.flatMap((path): StreamImageChange[] => {
    if (!Object.hasOwn(after, path)) return [{ path, kind: 'removed', before: before[path] }];
    if (!Object.hasOwn(before, path)) return [{ path, kind: 'added', after: after[path] }];
    const values = { before: before[path]!, after: after[path]! };
    if (attributeValuesEqual(values.before, values.after)) return [{ path, kind: 'unchanged', ...values }];
    if (depth === 0 || !isPlainMap(values.before) || !isPlainMap(values.after)) {
      return [{ path, kind: 'changed', ...values }];
    }
    return diffStreamImages(values.before, values.after, depth - 1)
      .filter(({ kind }) => kind !== 'unchanged')
      .map(change => ({ ...change, path: `${path}.${change.path}` }));
  });
}
