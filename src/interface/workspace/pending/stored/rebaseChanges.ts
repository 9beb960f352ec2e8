import type { PendingContext } from '../PendingServices';
import { pendingStateOf } from '../pendingStateOf';
import { planRebases, type Rebase, type RebasePlan } from '../planning/planRebase';

/** Moves changes of one table onto their items as these are now. Tells for each what has become of it. */
export function rebaseChanges(context: PendingContext, rebases: readonly Rebase[]): RebasePlan[] {
  const [first] = rebases;
  if (!first) return [];
  const { queue, origins } = context;
  const plans = planRebases(pendingStateOf(context, first.write), rebases);
  const done: string[] = [];
  for (const [index, { write, origin, conflicts }] of plans.entries()) {
    const { id } = rebases[index]!.write;
    if (write && origin) origins.set(id, origin);
    else if (write) origins.delete(id);
    else if (conflicts.length === 0) done.push(id);
  }
  queue.dispatch({ type: 'ADD_MANY', writes: plans.flatMap(({ write }) => write ?? []) });
  queue.dispatch({ type: 'DISCARD_MANY', ids: done });
  return plans;
}
