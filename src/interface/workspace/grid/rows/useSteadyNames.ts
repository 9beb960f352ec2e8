import { useMemo } from 'react';
import { useSameList } from '../../../utils/useSameList';

/** The names of every table that was shown, in the order in which they first appeared. */
const knownNames = new Map<string, readonly string[]>();

/**
 * The names in their order, whatever is asked of the table. A column that moves would put another attribute under the
 * pointer and behind the Tab key. Before its items have come, only those are known that wait to be saved.
 */
export function useSteadyNames(names: readonly string[], tablePath: string, hasItems: boolean): readonly string[] {
  const order = useMemo(() => {
    const known = [...new Set([...(knownNames.get(tablePath) ?? []), ...names])];
    if (hasItems) knownNames.set(tablePath, known);
    const current = new Set(names);
    return known.filter(name => current.has(name));
  }, [names, tablePath, hasItems]);
  return useSameList(order);
}
