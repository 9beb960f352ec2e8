import { useEffect, useState } from 'react';
import type { TabRecord } from '../../../state/tabs';
import { afterNextFrame } from '../../../utils/afterNextFrame';

interface KnownNames {
  tablePath: string;
  names: readonly string[];
}

const NO_NAMES: readonly string[] = [];

/**
 * The attributes that the table has shown so far. After a search that finds little, they are wanted for the next one.
 * They follow the items a frame later: the fields that offer them take as long to draw as the rows.
 */
export function useKnownNames({ tablePath, attributesList }: TabRecord): readonly string[] {
  const names: readonly string[] = attributesList ?? NO_NAMES;
  const [known, setKnown] = useState<KnownNames>({ tablePath, names });
  useEffect(() => afterNextFrame(() => setKnown(last => addNames(last, { tablePath, names }))), [tablePath, names]);
  return known.tablePath === tablePath ? known.names : names;
}

function addNames(known: KnownNames, added: KnownNames): KnownNames {
  if (known.tablePath !== added.tablePath) return added;
  const names = new Set([...known.names, ...added.names]);
  return names.size === known.names.length ? known : { ...known, names: [...names] };
}
