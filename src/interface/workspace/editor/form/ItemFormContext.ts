import { createContext } from 'react';
import type { ItemFormAction } from './itemFormStore';

/** Applies an action to the item of the form. Unless it opens an entry, the focus then goes to the row of the entry. */
export type RunItemFormAction = (action: ItemFormAction) => void;

export const ItemFormContext = createContext<RunItemFormAction>(() => {});
