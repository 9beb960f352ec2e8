import { Button, dismissToast, showToast } from '../../../ui';
import { namesText } from '../planning/findEditedItem';

/** Tells that saving items has cost values which the user never saw, and offers to bring them back. */
export function notifyLostAttributes(names: readonly string[], undo: () => void): void {
  const undoOnce = () => {
    dismissToast(id);
    undo();
  };
  const id = showToast(
    <>
      {`Saving replaced or removed values that were not loaded when you changed their items: ${namesText(names)}.`}
      <Button size="xs" className="mt-2 flex" onClick={undoOnce}>
        Undo these changes
      </Button>
    </>,
    { kind: 'warning', duration: Number.POSITIVE_INFINITY },
  );
}
