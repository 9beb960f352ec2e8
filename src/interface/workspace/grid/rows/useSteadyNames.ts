import { useState } from 'react';
import { useSameList } from '../../../utils/useSameList';

/**
 * The names in the order that they had before, and new ones behind them, as long as the text is the same. A column that
 * moves while rows are read again would put another attribute under the pointer.
 */
export function useSteadyNames(names: readonly string[], wantedRows: string): readonly string[] {
  const [last, setLast] = useState({ names, wantedRows, order: names });
  let { order } = last;
  if (names !== last.names || wantedRows !== last.wantedRows) {
    const current = new Set(names);
    const known = wantedRows === last.wantedRows ? order.filter(name => current.has(name)) : [];
    order = [...new Set([...known, ...names])];
    setLast({ names, wantedRows, order });
  }
  return useSameList(order);
}
