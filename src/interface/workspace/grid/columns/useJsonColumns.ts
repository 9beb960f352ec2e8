import { useMemo, useSyncExternalStore } from 'react';
import type { ItemPath } from '../../../../shared/values';
import { addJsonColumn, JSON_COLUMNS_CHANGED, readJsonColumns, removeJsonColumn } from './jsonColumns';

/** The saved JSON columns of a table, the same in every tab and window that shows it. */
export function useJsonColumns(tablePath: string) {
  const text = useSyncExternalStore(subscribe, () => JSON.stringify(readJsonColumns(tablePath)));
  const paths = useMemo((): ItemPath[] => JSON.parse(text), [text]);
  return {
    paths,
    add: (path: ItemPath) => addJsonColumn(tablePath, path),
    remove: (path: ItemPath) => removeJsonColumn(tablePath, path),
  };
}

function subscribe(onChange: () => void): () => void {
  const life = new AbortController();
  window.addEventListener(JSON_COLUMNS_CHANGED, onChange, life);
  window.addEventListener('storage', onChange, life);
  return () => life.abort();
}
