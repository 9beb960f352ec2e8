import { createContext } from 'react';
import type { ItemFormAction } from './itemFormStore';

/**
 * Applies an action to the item of the form. Unless it opens an entry, the focus then goes to the row where it was, or
 * to the one that stands `rowsBelow` it.
 */
export type RunItemFormAction = (action: ItemFormAction, rowsBelow?: number) => void;

export const ItemFormContext = createContext<RunItemFormAction>(() => {});
