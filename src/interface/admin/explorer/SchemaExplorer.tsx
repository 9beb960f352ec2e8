/*
 * Explores the items of a table, taken from the results loaded in the tab or from a sample read on
 * request. The items pass through memoised steps: they give the choices for the entity controls,
 * those of the chosen entity are analysed, and the paths found are filtered for display. Typing in
 * the search therefore repeats the filtering but not the analysis.
 */
import { useMemo, useState } from 'react';
import type { SchemaSample } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import type { TabRecord } from '../../state/tabs';
import { Badge, Callout, EmptyState, Heading, HelperText } from '../../ui';
import { analyzeSchemaSample, countEntities, entityAttributesOf, entityOf } from './analyzeSchemaSample';
import { ExplorerFilters, filterPaths, NO_FILTER } from './ExplorerFilters';
import { ObservedSchema } from './ObservedSchema';
import { SampleBar } from './SampleBar';
import { useItemsOfTab } from './useItemsOfTab';
import { useSchemaSample } from './useSchemaSample';

/** Shows what the items of a table really hold, nested values included. */
export function SchemaExplorer({ tab }: { tab: TabRecord }) {
  // The chosen entity is cleared only when take resolves to something truthy, so an attempt that
  // fails leaves the filter as it was.
  const { sample, isSampling, error, take, drop } = useSchemaSample(tab.tablePath);
  const [filter, setFilter] = useState(NO_FILTER);
  // Merges into the latest filter, not the one of this render, because onSample calls it after an
  // await and the user may have changed the filter meanwhile.
  const change = (changes: Partial<typeof filter>) => setFilter(known => ({ ...known, ...changes }));
  const { entityAttribute, entity } = filter;

  // Its isCut counts only while no sample is shown, as it says nothing about the items of a
  // sample.
  const loaded = useItemsOfTab(tab);
  // A sample without items still replaces the loaded ones, since ?? falls back only on null or
  // undefined.
  const items = sample?.items ?? loaded.items;
  const entityAttributes = useMemo(() => entityAttributesOf(items), [items]);
  const entities = useMemo(() => countEntities(items, entityAttribute), [items, entityAttribute]);
  // The entity is the text that entityOf gives, type included, so the text 1 ("S: 1") and the
  // number 1 ("N: 1") are different kinds. Items without the attribute form the kind "(missing)",
  // which can be chosen like the others.
  const { attributes, analyzedCount, truncated } = useMemo(
    () => analyzeSchemaSample(entity ? items.filter(item => entityOf(item, entityAttribute) === entity) : items),
    [items, entityAttribute, entity],
  );
  const shown = useMemo(() => filterPaths(attributes, filter), [attributes, filter]);
  // Counted before search and view apply, so the badge describes the whole analysis and not just
  // the rows in sight.
  const mixedCount = attributes.filter(({ types }) => types.size > 1).length;

  return (
    <div className="flex h-full flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <div className="mr-auto">
          <Heading>Schema explorer</Heading>
          <HelperText>
            Discover the structure of your real data, including nested attributes and mixed types.
          </HelperText>
        </div>
        <SampleBar
          isSampling={isSampling}
          onSample={async limit => (await take(limit)) && change({ entity: '' })}
          onDrop={
            sample &&
            (() => {
              // The entity goes together with the sample: a kind found only there would match none
              // of the loaded items and leave the table empty.
              drop();
              change({ entity: '' });
            })
          }
        />
      </div>
      <HelperText>
        Sample table reads one page, up to 1 MB or the selected item limit, and consumes read capacity. No automatic
        pagination.
      </HelperText>
      {error && (
        <Callout tone="danger" icon role="alert">
          {error}
        </Callout>
      )}
      <div className="flex flex-wrap gap-2">
        <Badge>{formatCount(items.length)} sampled items</Badge>
        <Badge>{formatCount(attributes.length)} paths</Badge>
        <Badge tone={mixedCount > 0 ? 'warning' : 'neutral'}>{formatCount(mixedCount)} mixed types</Badge>
        {sample && <Badge>{sample.consumedCapacity} read capacity</Badge>}
      </div>
      <Callout>{describeSource(sample, tab.schema?.ItemCount)}</Callout>
      <ExplorerFilters filter={filter} onChange={change} entityAttributes={entityAttributes} entities={entities} />
      {(truncated || (!sample && loaded.isCut)) && (
        <Callout tone="warning">
          Analysis is capped at 1,000 items, 5,000 paths and 100,000 visited values. Counts below cover{' '}
          {formatCount(analyzedCount)} processed items; the last item may be partial.
        </Callout>
      )}
      {items.length === 0 ? (
        <EmptyState
          title="No items to explore"
          description="Load query results or sample the table to discover its attributes."
        />
      ) : (
        <div className="flex min-h-64 flex-1 flex-col gap-2">
          <HelperText>
            Presence is measured across {formatCount(analyzedCount)} {entity && 'selected entity '}items. [*] combines
            list elements; type counts are items containing each type, so mixed lists may count in more than one type.
          </HelperText>
          <ObservedSchema attributes={shown} analyzedCount={analyzedCount} />
        </div>
      )}
    </div>
  );
}

/**
 * Says where the findings come from and how far they can be relied on. Without an item count that
 * sentence is left out, while a count of 0 is still reported.
 */
function describeSource(sample: SchemaSample | undefined, itemCount: number | undefined): string {
  const source = sample
    ? `Table sample captured ${new Date(sample.sampledAt).toLocaleTimeString()}. ${
        sample.hasMore ? 'More items exist beyond this page.' : 'This scan page reached the end of the table.'
      }`
    : 'Analyzing loaded results only; query filters, projections and unsaved edits may affect this sample.';
  // Ends in a blank of its own, so that leaving it out does not put two blanks before the last
  // sentence.
  const count =
    itemCount === undefined ? '' : `DynamoDB reports approximately ${itemCount.toLocaleString()} table items. `;
  return `${source} ${count}Findings describe this sample, not a guaranteed schema or a random sample.`;
}
