import { useState } from 'react';
import { useSameList } from '../../../utils/useSameList';

/**
 * The names in the order in which they first appeared in the table, whatever is asked of it. A column that moves would put
 * another attribute under the pointer and behind the Tab key.
 */
export function useSteadyNames(names: readonly string[], tablePath: string): readonly string[] {
  const [last, setLast] = useState({ names, tablePath, order: names, known: new Map([[tablePath, names]]) });
  let { order } = last;
  if (names !== last.names || tablePath !== last.tablePath) {
    const current = new Set(names);
    const known = [...new Set([...(last.known.get(tablePath) ?? []), ...names])];
    order = known.filter(name => current.has(name));
    setLast({ names, tablePath, order, known: new Map(last.known).set(tablePath, known) });
  }
  return useSameList(order);
}
