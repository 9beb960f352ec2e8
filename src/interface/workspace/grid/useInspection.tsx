import { type ReactNode, useState } from 'react';
import type { Item } from '../../../shared/values';
import { ItemDiffModal } from '../paths/views/ItemDiffModal';
import { JsonPathInspectorModal } from '../paths/views/JsonPathInspectorModal';
import type { PathCallbacks } from '../paths/views/pathMenu';
import { withAttributesOf } from '../pending/planning/transferChanges';

type Inspected = { item: Item } | { before: Item; after: Item };

export interface Inspection {
  explorePaths: (row: Item) => void;
  /** Does nothing unless there are two rows. */
  compare: (rows: readonly Item[]) => void;
  dialog: ReactNode;
}

interface InspectionOptions extends PathCallbacks {
  /** The rows lack attributes that their items have. */
  isPartial: boolean;
  /** What is loaded of these has other places there than in the item. */
  partialAttributes: readonly string[];
  /** Whether the row has changes that are not saved yet. */
  isChanged: (row: Item) => boolean;
}

/** Dialogs that show rows as they are, even when these change behind them. */
export function useInspection(options: InspectionOptions): Inspection {
  const { isPartial, partialAttributes, isChanged, ...callbacks } = options;
  const [inspected, setInspected] = useState<Inspected>();
  const close = () => setInspected(undefined);
  const withoutParts = (row: Item) =>
    partialAttributes.length === 0 ? row : withAttributesOf({}, row, partialAttributes);
  const label = (place: string, row: Item) =>
    `${place} selected item${isChanged(row) ? ', with your unsaved changes' : ''}`;
  return {
    explorePaths: row => setInspected({ item: withoutParts(row) }),
    compare([before, after]) {
      if (before && after) setInspected({ before: withoutParts(before), after: withoutParts(after) });
    },
    dialog:
      inspected &&
      ('item' in inspected ? (
        <JsonPathInspectorModal {...inspected} {...callbacks} leftOut={partialAttributes} onClose={close} />
      ) : (
        <ItemDiffModal
          {...inspected}
          isPartial={isPartial}
          beforeLabel={label('Upper', inspected.before)}
          afterLabel={label('Lower', inspected.after)}
          onClose={close}
        />
      )),
  };
}
