/*
 * Lists the saved queries of one model in a side panel, with a section for each index that has
 * some. The queries come from a hook, and hovering and choosing are passed from the items straight
 * up to the parent. Without queries, a hint on how to save one takes the place of the sections.
 */
import Bookmark from 'lucide-react/icons/bookmark';
import { EmptyState, Heading, SectionLabel } from '../../ui';
import { groupBy } from '../groupBy';
import { type AccessPattern, useModelQueries } from '../model';
import { AccessPatternItem } from './AccessPatternItem';

interface AccessPatternsSidebarProps {
  /**
   * Selects the queries to show, and goes on to each item, which needs it for deleting.
   */
  modelName: string;
  onHighlight: (pattern: AccessPattern | undefined) => void;
  onChoose: (pattern: AccessPattern) => void;
}

/** The saved queries of a model, by index. */
export function AccessPatternsSidebar({ modelName, onHighlight, onChoose }: AccessPatternsSidebarProps) {
  // Grouping uses the index name as the query stores it and does not consult the model's indexes,
  // so a query still shows when its index is gone.
  const groups = groupBy(useModelQueries(modelName), ({ currentIndex }) => currentIndex);
  // Query names are unique within a model, which lets them serve as React keys here.
  return (
    <aside
      aria-label="Access Patterns"
      className="flex w-60 shrink-0 flex-col gap-3 overflow-y-auto border-line border-r bg-panel p-3"
    >
      <div>
        <Heading as="h2">Access Patterns</Heading>
        <p className="truncate text-bar text-faint" title="Access patterns are saved per model">
          {modelName}
        </p>
      </div>
      {groups.size === 0 && (
        <EmptyState
          size="sm"
          icon={Bookmark}
          title="No access patterns defined"
          description="Save a query from the query builder to keep it here."
        />
      )}
      {[...groups].map(([indexName, patterns]) => (
        <section key={indexName} aria-label={`${indexName} index`} className="flex flex-col gap-1.5">
          <SectionLabel className="truncate">{indexName} index</SectionLabel>
          {patterns.map(pattern => (
            <AccessPatternItem
              key={pattern.name}
              modelName={modelName}
              pattern={pattern}
              onHighlight={onHighlight}
              onChoose={onChoose}
            />
          ))}
        </section>
      ))}
    </aside>
  );
}
