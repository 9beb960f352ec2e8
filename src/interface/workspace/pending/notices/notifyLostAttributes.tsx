import { Button, dismissToast, firstClick, showToast } from '../../../ui';
import { namesText } from '../planning/findEditedItem';

interface LostAttributes {
  names: readonly string[];
  /** Whether an undo has taken their values, and not a save. */
  isUndo: boolean;
  /** Which items these were: the notice may stand there for long. */
  items: string;
}

/**
 * Tells that writing items has cost values which the user never saw, and offers to bring them back. Returns the id of the
 * toast.
 */
export function notifyLostAttributes({ names, isUndo, items }: LostAttributes, undo: () => void): string {
  const undoOnce = () => {
    dismissToast(id);
    undo();
  };
  const event = isUndo
    ? 'The undo replaced or removed newer values'
    : 'Saving replaced or removed values that were not loaded when you changed their items';
  const id = showToast(
    <>
      {`${event}: ${namesText(names)} of ${items}.`}
      <Button size="xs" className="mt-2 flex" onClick={firstClick(undoOnce)}>
        {/* Of other items, the same save or undo stays. */}
        {isUndo ? 'Take the undo back there' : 'Undo the save there'}
      </Button>
    </>,
    { kind: 'warning', duration: Number.POSITIVE_INFINITY, stack: 'lost attributes' },
  );
  return id;
}
