/*
 * Shows a guided tour of the designer until the user closes it. Closing is recorded through
 * pageStorage, and the stored value decides at later visits whether the tour opens.
 */
import { GuidedTour } from '../../ui';
import { pageStorage } from '../../utils/pageStorage';
import { useStoredValue } from '../../utils/storage/useStoredValue';

/**
 * Each step finds its element by a CSS selector, so these must match the ids and classes in the
 * toolbar and the grid; "#table", for one, is set in DesignerTable. Two steps may point at the
 * same element.
 */
const DESIGNER_TUTORIAL_STEPS = [
  {
    element: '#toolbar',
    text: 'Single-Table Designer allows you to easily define your DynamoDB models. This is toolbar, it contains buttons for all the actions to slice and dice your model.',
  },
  { element: '#table', text: 'This is your table space visualization. Click on any cell to modify it.' },
  {
    element: '#add-partition-row',
    text: 'With + button on the partition key, you can add an item into selected partition.',
  },
  { element: '#add-partition-row', text: 'And with - button on the partition key, you remove a whole partition.' },
  { element: '#remove-item', text: 'With - button on the sort key, you can remove items from the model.' },
  {
    element: '.ddb-type-picker',
    text: 'Boxes on the left of every cell indicate attribute type. You can change it on non-indexed attributes.',
  },
  { element: '#tableView', text: 'Toggle between views to see your model in different ways.' },
  {
    element: '#export',
    text: 'Once ready, export your model to NoSQL Workbench, dynamodb-toolbox or dynamodb-onetable format',
  },
];

/** Explains the designer to whoever opens a model for the first time. */
export function DesignerTour() {
  // Without a stored true, the tour counts as open.
  const [isClosed, setClosed] = useStoredValue(pageStorage.isDesignerTourClosed);
  return <GuidedTour steps={DESIGNER_TUTORIAL_STEPS} isOpen={!isClosed} onClose={() => setClosed(true)} />;
}
