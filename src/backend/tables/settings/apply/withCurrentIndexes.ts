import type {
  IndexThroughputDraft,
  TableSettingsDraft,
  TableSettingsSnapshot,
} from '../../../../shared/protocol/tableSettings';
import { MAXIMUM_NAMES } from '../../../../shared/tableSettings/plan/planMaximums';

/**
 * Indexes that the user did not change may have come or gone since the draft was made: they are as they are. Only a
 * switch to provisioned capacity needs to know the capacity of each.
 */
export function withCurrentIndexes(
  { billingMode, globalSecondaryIndexes }: TableSettingsSnapshot,
  draft: TableSettingsDraft,
): TableSettingsDraft {
  if (draft.billingMode === 'PROVISIONED' && billingMode !== 'PROVISIONED') return draft;
  const names = globalSecondaryIndexes.map(({ indexName }) => indexName);
  const known = draft.globalSecondaryIndexes.filter(index => names.includes(index.indexName) || isChanged(index));
  const added = names
    .filter(name => !draft.globalSecondaryIndexes.some(({ indexName }) => indexName === name))
    .map(indexName => ({ indexName, keptMaximums: MAXIMUM_NAMES }));
  return { ...draft, globalSecondaryIndexes: [...known, ...added] };
}

function isChanged({ indexName: _name, keptMaximums = [], ...wanted }: IndexThroughputDraft): boolean {
  return keptMaximums.length < MAXIMUM_NAMES.length || Object.values(wanted).some(value => value !== undefined);
}
