/*
 * Chooses between the table of items and a message that the query matched none. The model and the
 * user's choices go through useDesignerColumns to become column groups, which DesignerTable draws
 * together with the rows. Menu actions reach the model through the store from the designer's
 * context.
 */
import SearchX from 'lucide-react/icons/search-x';
import { EmptyState } from '../../ui';
import type { DesignerChoices } from '../DesignerChoices';
import { useDesigner } from '../DesignerContext';
import { contextMenuItems } from '../menus/contextMenuItems';
import {
  DESIGNER_SETTINGS_DEFAULTS,
  type DesignerModel,
  type DesignerRow,
  type DesignerSettings,
  selectedIndexOf,
} from '../model';
import { DesignerTable } from './DesignerTable';
import { DesignerTour } from './DesignerTour';
import { useDesignerColumns } from './useDesignerColumns';

interface DesignerGridProps {
  model: DesignerModel;
  rows: readonly DesignerRow[];
  choices: DesignerChoices;
  settings: DesignerSettings;
  isAddingAttribute: boolean;
}

/**
 * Row heights in pixels; the attributes view uses the taller one.
 */
const ROW_HEIGHT = 32;
const BOXES_HEIGHT = 56;

/** The sheet of a model in one of its three views, or what stands in its place. */
export function DesignerGrid({ model, rows, choices, settings, isAddingAttribute }: DesignerGridProps) {
  const { store } = useDesigner();
  const { view, isQueryMode, areOtherKeysVisible } = choices;
  const position = settings.entityTypeAttributePosition ?? DESIGNER_SETTINGS_DEFAULTS.entityTypeAttributePosition;
  const groups = useDesignerColumns(model, {
    view,
    areOtherKeysVisible,
    isAddingAttribute,
    isEntityTypeAfterKeys: position === 'After Primary Index',
    jsonLength: settings.attributesTruncateLength ?? DESIGNER_SETTINGS_DEFAULTS.attributesTruncateLength,
  });
  // This return has to stay below the hooks, which React needs in the same order at each render. A
  // model without items outside query mode still gets the table and its headings.
  if (isQueryMode && rows.length === 0) {
    return (
      <EmptyState
        className="flex-1"
        icon={SearchX}
        title="No items match your query"
        description="No items matching your query criteria. Try adjusting your query or add an item satisfying it."
      />
    );
  }
  // The partition key is that of the selected index, so the rows must come sorted by that same key
  // for partitions to merge.
  return (
    <>
      <DesignerTable
        groups={groups}
        rows={rows}
        partitionKey={selectedIndexOf(model).hash}
        rowHeight={view === 'attributes' ? BOXES_HEIGHT : ROW_HEIGHT}
        contextMenuItems={target => contextMenuItems(store, target)}
      />
      <DesignerTour />
    </>
  );
}
