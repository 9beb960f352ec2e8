import { useState } from 'react';
import type { Item } from '../../../shared/values';
import type { BulkOutcome } from './runBulkUpdate';

/** What is left to do after a bulk edit that did not reach all of its items. */
export interface RestOfEdit {
  /** The items that the edit can go on with; absent when it has dealt with all, or was not applied yet. */
  keys?: readonly Item[] | undefined;
  /** Some items may have been updated without an answer: nobody can tell what applying it to all would do to them. */
  isInDoubt: boolean;
}

export function useRestOfEdit() {
  const [rest, setRest] = useState<RestOfEdit>({ isInDoubt: false });
  return { ...rest, follow: (outcome: BulkOutcome) => setRest(before => restAfter(before, outcome)) };
}

function restAfter(before: RestOfEdit, outcome: BulkOutcome): RestOfEdit {
  if (isWithoutEffect(outcome)) return before;
  const { left } = outcome;
  return { keys: left.length > 0 ? left : undefined, isInDoubt: before.isInDoubt || isDoubtful(outcome) };
}

const isDoubtful = ({ unanswered, error }: BulkOutcome) => unanswered > 0 || error?.code === 'IPC_ERROR';

/** Whether everything is as before, so that the same can be done again. */
export function isWithoutEffect(outcome: BulkOutcome): boolean {
  return outcome.updated + outcome.skipped === 0 && !isDoubtful(outcome);
}
