/*
 * Defines the explorer's filter, applies part of it and draws the controls that edit it. The
 * search text and the view narrow paths that are already analysed, through filterPaths. The entity
 * attribute and the entity instead decide which items SchemaExplorer analyses. The controls keep
 * no state of their own and report changes to the owner.
 */
import Search from 'lucide-react/icons/search';
import { Input, NativeSelect } from '../../ui';
import type { ObservedPath } from './analyzeSchemaSample';

/** What the user wants to see of an analysis. */
export interface ExplorerFilter {
  search: string;
  view: 'all' | 'issues';
  /** Tells the kinds of items apart; empty when all are looked at together. */
  entityAttribute: string;
  /** The kind that is looked at; empty for all of them. */
  entity: string;
}

export const NO_FILTER: ExplorerFilter = { search: '', view: 'all', entityAttribute: '', entity: '' };

export function filterPaths(attributes: readonly ObservedPath[], { search, view }: ExplorerFilter): ObservedPath[] {
  // Empty text is part of every path, so an empty search hides nothing.
  const wanted = search.toLowerCase();
  // An issue is a path that some analysed item lacks, or one seen with several types. A path
  // present in 1 of 2 items has missing 1 and is shown; one present in both as S only is hidden.
  const isShown = ({ missing, types }: ObservedPath) => view === 'all' || missing > 0 || types.size > 1;
  return attributes.filter(observed => isShown(observed) && observed.path.toLowerCase().includes(wanted));
}

export interface ExplorerFiltersProps {
  filter: ExplorerFilter;
  /**
   * Gets only the fields that changed. The owner has to merge them into the filter, or the others
   * are lost.
   */
  onChange: (changes: Partial<ExplorerFilter>) => void;
  entityAttributes: readonly string[];
  /** Their numbers of items. */
  entities: ReadonlyMap<string, number>;
}

/**
 * Choosing another attribute also clears the entity, because a value such as "S: order" was found
 * under the old attribute and may match no item under the new one.
 */
export function ExplorerFilters({ filter, onChange, entityAttributes, entities }: ExplorerFiltersProps) {
  const { search, view, entityAttribute, entity } = filter;
  return (
    <div className="flex flex-wrap items-center gap-2">
      <Input
        aria-label="Find schema attribute"
        placeholder="Find an attribute path…"
        size="xs"
        icon={Search}
        className="min-w-48 flex-1"
        value={search}
        onChange={text => onChange({ search: text })}
      />
      <NativeSelect
        aria-label="Entity attribute"
        size="xs"
        options={[{ value: '', label: 'Group by entity attribute' }, ...entityAttributes]}
        value={entityAttribute}
        onChange={name => onChange({ entityAttribute: name, entity: '' })}
      />
      {entityAttribute && (
        <NativeSelect
          aria-label="Entity value"
          size="xs"
          options={[
            { value: '', label: 'All entities' },
            ...Array.from(entities, ([value, count]) => ({ value, label: `${value} (${count})` })),
          ]}
          value={entity}
          onChange={value => onChange({ entity: value })}
        />
      )}
      <NativeSelect
        aria-label="Schema attribute view"
        size="xs"
        options={[
          { value: 'all', label: 'All attributes' },
          { value: 'issues', label: 'Missing / mixed types' },
        ]}
        value={view}
        onChange={chosen => onChange({ view: chosen })}
      />
    </div>
  );
}
