import { useState } from 'react';
import type { TabRecord } from './types';

/** The tab without what every page of items changes: the same object for as long as nothing else does. */
export function useTabWithoutRows({ data, stats, lastEvaluatedKey, sqlNextToken, ...tab }: TabRecord): TabRecord {
  const [known, setKnown] = useState<TabRecord>(tab);
  const names = Object.keys({ ...known, ...tab }) as (keyof typeof tab)[];
  if (names.every(name => known[name] === tab[name])) return known;
  setKnown(tab);
  return tab;
}
