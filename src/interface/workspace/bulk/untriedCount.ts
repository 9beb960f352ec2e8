import type { CopyError } from '../../../shared/protocol/tableTools';

/** Says how many items nothing is known of; nothing when there are none. */
export function untriedCount(count: number, error: CopyError | undefined): string[] {
  if (count <= 0) return [];
  // The connection broke off: some may have been written all the same.
  return [`${count} ${error?.code === 'IPC_ERROR' ? 'without an answer' : 'not tried'}`];
}
