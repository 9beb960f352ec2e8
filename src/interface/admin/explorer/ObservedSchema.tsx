/*
 * Draws the analysed paths as a table with the types, presence, gaps and examples of each.
 * ObservedSchema deals with an empty list and with the limit on rows, and ObservedRow draws a
 * single path. Rows are keyed by path, which works because the analysis keeps one entry for each.
 */
import { formatCount } from '../../../shared/text/countOf';
import { Badge, HelperText } from '../../ui';
import { PathCell, PathTable } from '../../workspace';
import type { ObservedPath } from './analyzeSchemaSample';

/**
 * Limits the rows drawn, not the analysis. SchemaExplorer filters before this cut, so a search can
 * bring up a path that lay beyond it.
 */
const MAX_SHOWN = 500;
/**
 * The order matches the cells in ObservedRow; a column added here needs a cell there.
 */
const COLUMNS = [
  { title: 'Attribute path', className: 'w-1/4' },
  { title: 'Observed types', className: 'w-1/5' },
  { title: 'Present', className: 'w-32' },
  { title: 'Missing', className: 'w-20' },
  { title: 'Examples' },
];

export interface ObservedSchemaProps {
  attributes: readonly ObservedPath[];
  /**
   * Has to come from the same analysis as the attributes, since each presence is shown as a part
   * of it.
   */
  analyzedCount: number;
}

/** What was seen at each path. */
export function ObservedSchema({ attributes, analyzedCount }: ObservedSchemaProps) {
  // Reached when the filter hides every path; SchemaExplorer shows its own message when there are
  // no items.
  if (attributes.length === 0) return <HelperText role="status">No attributes match this view.</HelperText>;
  return (
    <>
      <PathTable aria-label="Observed schema" columns={COLUMNS}>
        {attributes.slice(0, MAX_SHOWN).map(observed => (
          <ObservedRow key={observed.path} observed={observed} analyzedCount={analyzedCount} />
        ))}
      </PathTable>
      {attributes.length > MAX_SHOWN && (
        <HelperText>
          {`Showing ${MAX_SHOWN} of ${attributes.length.toLocaleString()} paths. Search to narrow the list.`}
        </HelperText>
      )}
    </>
  );
}

/**
 * Type counts can add up to more than the presence, as an item whose list mixes text and numbers
 * counts once for each type.
 */
function ObservedRow({ observed, analyzedCount }: { observed: ObservedPath; analyzedCount: number }) {
  const { path, types, present, missing, examples } = observed;
  // Width of the bar in percent: 1 of 4 items gives 25. The check for 0 avoids a division that
  // would give NaN.
  const share = analyzedCount === 0 ? 0 : (100 * present) / analyzedCount;
  return (
    <tr>
      <PathCell path={path} />
      <td className="px-3 py-1 align-baseline">
        <span className="flex flex-wrap gap-1">
          {[...types].map(([type, count]) => (
            <Badge key={type} size="sm" tone={types.size > 1 ? 'warning' : 'neutral'}>
              {`${type}, ${formatCount(count)}`}
            </Badge>
          ))}
        </span>
      </td>
      <td className="px-3 py-1 align-baseline text-bar tabular-nums">
        {formatCount(present)} / {formatCount(analyzedCount)}
        <span aria-hidden className="mt-0.5 block h-1 overflow-hidden rounded-full bg-sunken">
          <span className="block h-full rounded-full bg-accent" style={{ width: `${share}%` }} />
        </span>
      </td>
      <td
        className={`px-3 py-1 align-baseline text-bar tabular-nums ${missing > 0 ? 'font-semibold text-warn' : 'text-faint'}`}
      >
        {missing}
      </td>
      <td className="px-3 py-1 align-baseline font-code text-bar text-soft wrap-anywhere">{examples.join(', ')}</td>
    </tr>
  );
}
