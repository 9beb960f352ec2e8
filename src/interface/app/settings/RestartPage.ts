import { createContext } from 'react';

/** Has the open settings page read all settings again. */
export const RestartPage = createContext<() => void>(() => {});
