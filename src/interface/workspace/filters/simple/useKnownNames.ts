import { useState } from 'react';
import type { TabRecord } from '../../../state/tabs';

/**
 * The attributes that the table has shown so far. After a search that finds little, they are wanted for the next one.
 */
export function useKnownNames({ tablePath, attributesList = [] }: TabRecord): readonly string[] {
  const [known, setKnown] = useState({ tablePath, names: attributesList });
  const isSameTable = known.tablePath === tablePath;
  const names = new Set(isSameTable ? [...known.names, ...attributesList] : attributesList);
  if (isSameTable && names.size === known.names.length) return known.names;
  const next = { tablePath, names: [...names] };
  setKnown(next);
  return next.names;
}
