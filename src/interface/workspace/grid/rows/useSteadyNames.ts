import { useState } from 'react';
import { useSameList } from '../../../utils/useSameList';

/**
 * The names in the order in which they first appeared in the table, whatever is asked of it. A column that moves would put
 * another attribute under the pointer and behind the Tab key.
 */
export function useSteadyNames(names: readonly string[], tablePath: string): readonly string[] {
  const [last, setLast] = useState({ names, tablePath, known: names, order: names });
  let { order } = last;
  if (names !== last.names || tablePath !== last.tablePath) {
    const current = new Set(names);
    const known = [...new Set([...(tablePath === last.tablePath ? last.known : []), ...names])];
    order = known.filter(name => current.has(name));
    setLast({ names, tablePath, known, order });
  }
  return useSameList(order);
}
