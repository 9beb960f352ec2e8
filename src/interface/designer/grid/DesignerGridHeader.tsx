// biome-ignore-all lint/a11y/useFocusableInteractive: the focus moves among the fields and buttons in it
// biome-ignore-all lint/a11y/useSemanticElements: a table element lays out every row it has
import type { GridLayout } from './gridLayout';
import type { PlacedColumn } from './types';

interface DesignerGridHeaderProps {
  layout: GridLayout;
  /** Those of the columns after the keys that are drawn. */
  others: readonly PlacedColumn[];
}

/** Names the indexes, and below them the attributes. */
export function DesignerGridHeader({ layout, others }: DesignerGridHeaderProps) {
  const [keys, ...groups] = layout.groups;
  return (
    <div role="rowgroup" className="designer-header" style={{ minWidth: layout.width }}>
      <div role="row" aria-rowindex={1} className="designer-group-row">
        {keys && (
          <div role="columnheader" className="designer-heading designer-key" style={{ left: 0, width: keys.width }}>
            <span className="truncate">{keys.group.header}</span>
          </div>
        )}
        {groups.map(({ group, left, width }) => (
          <div
            key={group.key}
            role="columnheader"
            className="designer-heading designer-free-heading"
            style={{ left, width }}
          >
            {/* It stays in view as long as one of its columns does. */}
            <span className="designer-group-name" style={{ left: layout.keysWidth + 6 }}>
              {group.header}
            </span>
          </div>
        ))}
      </div>
      <div role="row" aria-rowindex={2} className="designer-column-row">
        {layout.keys.map(({ column, left }) => (
          <div
            key={column.key}
            role="columnheader"
            className="designer-heading designer-key"
            style={{ left, width: column.width }}
          >
            {column.header}
          </div>
        ))}
        {others.map(({ column, left }) => (
          <div
            key={column.key}
            role="columnheader"
            className="designer-heading designer-free-heading"
            style={{ left, width: column.width }}
          >
            {column.header}
          </div>
        ))}
      </div>
    </div>
  );
}
