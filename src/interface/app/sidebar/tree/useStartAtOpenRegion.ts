import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { TreeRow } from './treeRows';
import { ROW_HEIGHT } from './useRowsInView';

export interface StartOptions {
  scrollArea: RefObject<HTMLElement | null>;
  rows: readonly TreeRow[];
  profileName: string;
}

/** Shows the tables of a profile first, however many regions without any come before them. */
export function useStartAtOpenRegion({ scrollArea, rows, profileName }: StartOptions): void {
  const shownProfile = useRef('');
  useLayoutEffect(() => {
    if (!scrollArea.current || rows.length === 0 || shownProfile.current === profileName) return;
    shownProfile.current = profileName;
    const index = rows.findIndex(row => row.kind === 'region' && row.isExpanded);
    // Why the first of them could not be listed stands above them all.
    if (rows.some(row => row.kind === 'region' && row.region.error && !row.region.stale)) return;
    scrollArea.current.scrollTop = Math.max(0, index) * ROW_HEIGHT;
  }, [scrollArea, rows, profileName]);
}
