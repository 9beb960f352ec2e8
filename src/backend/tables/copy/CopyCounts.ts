import type { CopyItemsResult } from '../../../shared/protocol/tableTools';
import { failureKindOf } from '../../../shared/text/failureKind';
import type { Item } from '../../../shared/values';
import { toDataRequestError } from '../dataRequestError';
import type { RepeatedWrite } from '../items/sendInDoubt';
import { WriteGate } from '../items/WriteGate';
import { toItemError } from './toItemError';

/** An item with the key of the target. */
export interface Candidate extends RepeatedWrite {
  /** Its place in the request. */
  index: number;
  item: Item;
  key: Item;
  /** Equal for items that have the same key. */
  identity: string;
}

/** What has become of the items so far. */
export class CopyCounts {
  #copied = 0;
  #skipped = 0;
  readonly #gate = new WriteGate();
  readonly failed: CopyItemsResult['failed'] = [];
  /** Why the other items need not be tried. */
  obstacle: unknown;

  addCopied(count = 1): void {
    this.#copied += count;
    if (count > 0) this.#gate.note({});
  }

  addSkipped(): void {
    this.#skipped += 1;
    this.#gate.note({});
  }

  addFailure(failure: unknown, ...candidates: readonly Candidate[]): void {
    // Every further item would only wait for the same failure.
    this.#gate.note({ error: toDataRequestError(failure) });
    if (this.#gate.reason || failureKindOf(failure) === 'signed-out') this.obstacle ??= failure;
    const error = toItemError(failure);
    for (const { index, key, isInDoubt } of candidates) {
      this.failed.push({ index, key, error, ...(isInDoubt && { isUnanswered: true }) });
    }
  }

  get result(): Omit<CopyItemsResult, 'durationMs'> {
    const { obstacle } = this;
    const failed = this.failed.toSorted((a, b) => a.index - b.index);
    return {
      copied: this.#copied,
      skipped: this.#skipped,
      failed,
      ...(obstacle !== undefined && { error: toItemError(obstacle) }),
    };
  }
}
