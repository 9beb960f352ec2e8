/*
 * Plans the tag calls of a save. The requested changes are first checked against the tags the
 * table has, then reduced to those with an effect, and what is left becomes at most one untag and
 * one tag operation. Nothing is pushed until all checks have passed.
 */
import type { TagChanges } from '../../protocol/tableSettings';
import { validationError } from '../../text/controlPlaneError';
import { MAX_TAGS } from '../limits';
import { validateTag } from '../validateTag';
import { type PlanContext, requireArn, requireAvailable, settingsResourceName } from './PlanContext';

/** One call for all removed tags, then one for all that are new or changed. */
export function planTagOperations({ snapshot, draft: { tags: changes }, operations }: PlanContext): void {
  // Leaves before the checks below, so a save without tag changes works even when the tags could
  // not be read.
  if (!changes || changes.set.length + changes.remove.length === 0) return;
  requireAvailable(snapshot.tags, 'Tags are');
  const ResourceArn = requireArn(snapshot, 'tagging requires');
  const current = new Map(snapshot.tags.tags.map(({ key, value }) => [key, value]));
  const { set, remove } = planTagChanges(current, changes);
  const labelOf = (verb: string, keys: readonly string[]) => {
    const noun = keys.length === 1 ? 'tag' : 'tags';
    return `${settingsResourceName(snapshot.tableName)} ${verb} ${keys.length} ${noun} (${keys.join(', ')})`;
  };
  // Removing first makes room: a table at MAX_TAGS that swaps one tag for another would otherwise
  // exceed the limit between the two calls.
  if (remove.length > 0) {
    operations.push({
      kind: 'untag-resource',
      label: labelOf('remove', remove),
      input: { ResourceArn, TagKeys: remove },
    });
  }
  if (set.length > 0) {
    const Tags = set.map(({ key: Key, value: Value }) => ({ Key, Value }));
    const keys = set.map(({ key }) => key);
    operations.push({ kind: 'tag-resource', label: labelOf('set', keys), input: { ResourceArn, Tags } });
  }
}

/** The changes without tags that have their value already. */
function planTagChanges(current: ReadonlyMap<string, string>, { set, remove }: TagChanges): TagChanges {
  const removed = new Set<string>();
  for (const key of remove) {
    if (!current.has(key)) throw validationError(`Tag "${key || '(missing key)'}" does not exist on this table.`);
    if (removed.has(key)) throw validationError(`Tag "${key}" was removed more than once.`);
    removed.add(key);
  }
  const seen = new Set<string>();
  for (const tag of set) {
    const problem = validateTag(tag);
    if (problem) throw validationError(problem);
    const { key } = tag;
    if (seen.has(key)) throw validationError(`Tag "${key}" was set more than once. Tag keys must be unique.`);
    if (removed.has(key)) throw validationError(`Tag "${key}" cannot be removed and set in the same save.`);
    seen.add(key);
  }
  // A new key yields undefined here, which differs from an empty string, so a new tag with an
  // empty value is kept.
  const changed = set.filter(({ key, value }) => current.get(key) !== value);
  // Only new keys add to the count, as a changed value replaces the old one. With 10 tags, 2
  // removed and 3 changed of which 1 is new, 10 - 2 + 1 leaves 9.
  const count = current.size - removed.size + changed.filter(({ key }) => !current.has(key)).length;
  if (count > MAX_TAGS) {
    throw validationError(`A table can have at most ${MAX_TAGS} tags; this save would leave ${count}.`);
  }
  return { set: changed, remove: [...removed] };
}
