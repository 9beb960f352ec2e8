import { type ReactNode, useLayoutEffect, useMemo } from 'react';
import { tableNameAmong } from '../../../../shared/text/tablePath';
import { DetailsButton } from '../../../state/DetailsButton';
import type { ShowModal } from '../../../state/errorModal';
import { ItemOperationsContext, type ItemOperationsState } from '../../../state/operations';
import { findDataTab, getSelectedTab, type TabRecord, TabsContext } from '../../../state/tabs';
import { dismissToast, showToast } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';

export interface OpenNotice<T> {
  /** The next notice with the same one takes its place. */
  id: string;
  tablePath: string;
  kind: 'error' | 'warning';
  /** Those of which there is still something to say; `tab` shows the table. */
  openOf: (operations: ItemOperationsState, tab?: TabRecord) => readonly T[];
  title?: string | undefined;
  textOf: (open: readonly T[]) => string;
  details?: { label: string; of: (open: readonly T[]) => ShowModal };
}

/** Tells of writes that were not saved. The notice speaks only of those that still wait so, and goes with the last one. */
export function notifyOpen<T>(notice: OpenNotice<T>): void {
  const { id, kind } = notice;
  showToast(<OpenText {...notice} />, { id, kind });
}

function OpenText<T>({ id, tablePath, title, openOf, textOf, details }: OpenNotice<T>): ReactNode {
  const operations = useStoreSelector(ItemOperationsContext, state => state);
  const tab = useStoreSelector(TabsContext, state => findDataTab(state, { tablePath }));
  const open = useMemo(() => openOf(operations, tab), [openOf, operations, tab]);
  useEnd(open.length === 0, id);
  if (open.length === 0) return null;
  return (
    <>
      <TableOutOfView tablePath={tablePath} />
      {title && <strong className="block font-semibold">{title}</strong>}
      {textOf(open)}
      {details && (
        <span className="mt-2 flex">
          <DetailsButton label={details.label} details={() => details.of(open)} />
        </span>
      )}
    </>
  );
}

/** Names the table of a notice while another one is shown, which may have items with the same keys. */
export function TableOutOfView({ tablePath }: { tablePath: string }): ReactNode {
  const shownPath = useStoreSelector(TabsContext, state => getSelectedTab(state)?.tablePath);
  if (shownPath === tablePath) return null;
  return <strong className="block font-semibold">{tableNameAmong(tablePath, [shownPath ?? ''])}</strong>;
}

/** Takes the toast away that the component stands in. */
export function useEnd(isOver: boolean, toastId: string): void {
  useLayoutEffect(() => {
    if (isOver) dismissToast(toastId);
  }, [isOver, toastId]);
}
