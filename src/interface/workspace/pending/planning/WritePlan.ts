import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import type { ItemOperationsAction } from '../../../state/operations';
import type { TabRecord } from '../../../state/tabs';

/** An item as it was when its edit began. */
export interface Origin {
  /** What the tab has loaded of it, and what the edit changes, as the user saw it. */
  item: Item;
  /** All of it as it was known last, if it ever was. */
  whole?: Item | undefined;
  /**
   * The item as the table held it when the user was told that somebody else had changed the same, and whether the user
   * has read what that was.
   */
  told?: { item: Item; isSeen: boolean } | undefined;
  /** The attributes whose stored values count as others', whether or not the user has read them. */
  unseen?: readonly string[] | undefined;
  /** The attributes that others have changed while the edit waited, and may change again before it is saved. */
  unsteady?: readonly string[] | undefined;
}

/** All that a decision about an edit depends on. */
export interface PendingState {
  tablePath: string;
  /** The tab in which the table is edited. */
  tab: TabRecord | undefined;
  /** Every write of the table that waits, runs or failed. */
  enqueued: readonly ItemOperation[];
  /** By the id of the queued write. */
  origins: ReadonlyMap<string, Origin>;
  /** The ids of queued writes that the table may have taken already. */
  unanswered: ReadonlySet<string>;
}

export interface Notice {
  kind: 'error' | 'warning' | 'info';
  text: string;
  title?: string;
  /** Whether that is still true. Without it, it is until the next edit. */
  isTrue?: (now: PendingState) => boolean;
}

export interface WritePlan {
  /** Of the write, also when there is nothing left to save; empty when the edit is refused. */
  id: string;
  queue: ItemOperationsAction[];
  notices: Notice[];
  /** The item that the write was made from; absent for a new item and for a deletion. */
  origin?: Origin;
}

/** An edit that must not become a write. The notice tells the user why. */
export class RefusedEdit extends Error {
  constructor(readonly notice: Notice) {
    super(notice.text);
  }
}

export function refuse(text: string, kind: Notice['kind'] = 'warning'): RefusedEdit {
  return new RefusedEdit({ kind, text });
}

/** Refuses an edit as long as the queued write is as it is. */
export function refuseBeside(write: ItemOperation, text: string): RefusedEdit {
  return new RefusedEdit({ kind: 'warning', text, isTrue: ({ enqueued }) => enqueued.includes(write) });
}

/** Any other failure is a bug and goes on. */
export function noticeOfRefusal(error: unknown): Notice {
  if (error instanceof RefusedEdit) return error.notice;
  throw error;
}
