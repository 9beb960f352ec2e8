import { useDeferredValue, useMemo } from 'react';

/** The rows whose path holds the text, in small or capital letters. Long lists follow the typing a little later. */
export function useFoundPaths<Row extends { pathText: string }>(rows: readonly Row[], text: string): Row[] {
  const wanted = useDeferredValue(text.toLowerCase());
  return useMemo(() => rows.filter(({ pathText }) => pathText.toLowerCase().includes(wanted)), [rows, wanted]);
}
