import { createContext, useContext } from 'react';
import type { ModelStore } from './model';

/** What a JSON editor is open for: one attribute of an item, or without its name all but the keys. */
export interface JsonTarget {
  readonly rowId: string;
  readonly attribute?: string;
}

/** What cells and menus act on. It stays the same while a model is open, so that an edit redraws one row only. */
export interface Designer {
  readonly store: ModelStore;
  readonly openJsonEditor: (target: JsonTarget) => void;
  readonly setAddingAttribute: (isAdding: boolean) => void;
}

export const DesignerContext = createContext<Designer | undefined>(undefined);

export function useDesigner(): Designer {
  const designer = useContext(DesignerContext);
  if (!designer) throw new Error('Only the designer can show this.');
  return designer;
}
