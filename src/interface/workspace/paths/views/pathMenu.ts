import type { ItemPath, LosslessValue } from '../../../../shared/values';
import type { MenuEntry } from '../../../ui';
import type { JsonPathNode } from '../flattenJsonPaths';

export interface PathCallbacks {
  /** Stages a filter for the value, or against it. What it throws is shown. */
  onFilter: (path: ItemPath, value: LosslessValue, exclude: boolean) => void;
  /** Saves the path as a column. What it throws is shown. */
  onAddColumn: (path: ItemPath) => void;
}

export interface PathActions extends PathCallbacks {
  /** Shows the message once the action is done. */
  run: (action: () => void, message: string) => void;
}

export interface ListedPath extends JsonPathNode {
  pathText: string;
}

const FILTERABLE_TYPES = ['S', 'N', 'B', 'BOOL', 'NULL'];

/** What can be done with one path. */
export function pathMenu({ path, pathText, value, type }: ListedPath, actions: PathActions): MenuEntry[] {
  const { run, onFilter, onAddColumn } = actions;
  const isDisabled = !FILTERABLE_TYPES.includes(type);
  const next = 'Close this inspector and run the query.';
  return [
    {
      label: 'Filter by this',
      isDisabled,
      onSelect: () => run(() => onFilter(path, value, false), `Filter added for ${pathText}. ${next}`),
    },
    {
      label: 'Exclude this',
      isDisabled,
      onSelect: () => run(() => onFilter(path, value, true), `Exclusion added for ${pathText}. ${next}`),
    },
    { label: 'Add as column', onSelect: () => run(() => onAddColumn(path), `Saved column: ${pathText}`) },
  ];
}
