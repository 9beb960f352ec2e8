import { useSyncExternalStore } from 'react';
import { isRecord } from '../../../../shared/values/isRecord';
import { createStore } from '../../../utils/createStore';
import { pageStorage } from '../../../utils/pageStorage';
import type { AccessPattern, DesignerFilterExpression } from '../types';

/** Lists that were read already, by the names of their models. */
const lists = new Map<string, readonly AccessPattern[]>();
const listVersion = createStore<number, 'changed'>(version => version + 1, 0);

/** The saved queries of a model, in the order in which they were saved. */
export function loadModelQueries(modelName: string): readonly AccessPattern[] {
  const patterns = lists.get(modelName) ?? pageStorage.designerQueries.of(modelName).read().flatMap(repairPattern);
  lists.set(modelName, patterns);
  return patterns;
}

/** The same list, always as it is now. */
export function useModelQueries(modelName: string): readonly AccessPattern[] {
  return useSyncExternalStore(listVersion.subscribe, () => loadModelQueries(modelName));
}

/** Adds a query at the end, in the place of one of the same name. Fails with a sentence when there is no room. */
export function saveModelQuery(modelName: string, pattern: AccessPattern): void {
  const others = loadModelQueries(modelName).filter(({ name }) => name !== pattern.name);
  saveModelQueries(modelName, [...others, pattern]);
}

export function deleteModelQuery(modelName: string, name: string): void {
  saveModelQueries(
    modelName,
    loadModelQueries(modelName).filter(pattern => pattern.name !== name),
  );
}

/** Fails with a sentence when there is no room; the stored list then stays. */
export function saveModelQueries(modelName: string, patterns: readonly AccessPattern[]): void {
  pageStorage.designerQueries.of(modelName).save(patterns);
  lists.set(modelName, patterns);
  listVersion.dispatch('changed');
}

export function removeModelQueries(modelName: string): void {
  pageStorage.designerQueries.of(modelName).remove();
  forgetLists();
}

function forgetLists(): void {
  lists.clear();
  listVersion.dispatch('changed');
}

/** Another window or a workspace file may have written them. */
addEventListener('storage', forgetLists);

/** Older versions and files left things out that every pattern needs. */
function repairPattern(stored: object): AccessPattern[] {
  const pattern = stored as Partial<AccessPattern>;
  if (typeof pattern.name !== 'string') return [];
  const { name, filterExpressions } = pattern;
  const filters = Array.isArray(filterExpressions) ? filterExpressions.filter(isRecord) : [];
  return [
    {
      currentIndex: '',
      pkValue: '',
      skOperator: '=',
      skValue: '',
      ...pattern,
      name,
      filterExpressions: filters as unknown as readonly DesignerFilterExpression[],
    },
  ];
}
