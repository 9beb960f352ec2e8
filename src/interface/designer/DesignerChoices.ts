import type { DesignerView } from './grid/types';

/** How the user looks at models. It stays when another one is opened. */
export interface DesignerChoices {
  readonly view: DesignerView;
  /** The items of a query are shown instead of all. */
  readonly isQueryMode: boolean;
  /** Whether the grid has the keys of the indexes that are not selected. */
  readonly areOtherKeysVisible: boolean;
}

export const FIRST_CHOICES: DesignerChoices = { view: 'attributes', isQueryMode: false, areOtherKeysVisible: true };
