import { useState } from 'react';
import type { DesignerView } from './grid/types';

/** How the user looks at models. It stays when another one is opened. */
export interface DesignerChoices {
  readonly view: DesignerView;
  /** The items of a query are shown instead of all. */
  readonly isQueryMode: boolean;
  /** Whether the grid has the keys of the indexes that are not selected. */
  readonly areOtherKeysVisible: boolean;
}

const FIRST_CHOICES: DesignerChoices = { view: 'attributes', isQueryMode: false, areOtherKeysVisible: true };

/** Those of each tab, for when the user comes back from another section. */
const choicesOfTabs = new Map<string, DesignerChoices>();

export function useDesignerChoices(
  tabKey: string,
): [choices: DesignerChoices, choose: (changes: Partial<DesignerChoices>) => void] {
  const [choices, setChoices] = useState(choicesOfTabs.get(tabKey) ?? FIRST_CHOICES);
  function choose(changes: Partial<DesignerChoices>): void {
    const chosen = { ...choices, ...changes };
    choicesOfTabs.set(tabKey, chosen);
    setChoices(chosen);
  }
  return [choices, choose];
}
