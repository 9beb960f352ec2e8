import type { NewTableInitialData } from '../../admin';

/** What the designer has last handed over. Every form for a new table begins with it. */
export const newTablePrefill: { current: NewTableInitialData } = { current: {} };
