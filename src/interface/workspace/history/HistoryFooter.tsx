import Undo2 from 'lucide-react/icons/undo-2';
import { countOf, formatCount } from '../../../shared/text/countOf';
import { Button, firstClick, HelperText, ModalFooter, useHasJustChanged } from '../../ui';
import type { ItemHistoryEntry, UpdatesManager } from '../types';
import { countChanges, isUndoable } from './useItemHistory';

interface HistoryFooterProps extends Pick<UpdatesManager, 'undoAll'> {
  /** The newest first. */
  entries: readonly ItemHistoryEntry[];
  /** What is taken back next. */
  latest: readonly ItemHistoryEntry[];
  /** Absent when there is nothing to clear. */
  clear: (() => void) | undefined;
  onClose: () => void;
}

export function HistoryFooter({ entries, latest, clear, undoAll, onClose }: HistoryFooterProps) {
  // A running save may end just before the press, which means the change before. An undo is expected.
  const newest = entries.find(entry => !entry.undoOf && isUndoable({ ...entry, undoneBy: undefined }));
  const isAnotherChange = useHasJustChanged(newest?.batchId ?? newest?.id);
  const latestCount = countChanges(latest);
  return (
    <ModalFooter
      start={
        // Nobody who undoes one change after the other may hit it.
        <div className="flex items-center gap-4">
          <Button isDisabled={!clear} onClick={clear}>
            Clear
          </Button>
          <HelperText>{countText(entries)}</HelperText>
        </div>
      }
    >
      <Button
        icon={Undo2}
        // Whoever goes on pressing in the same place takes back one change after the other.
        otherTexts={[`Undo last (${formatCount(entries.length)} items)`]}
        isDisabled={latest.length === 0}
        onClick={firstClick(() => isAnotherChange() || undoAll(latest))}
      >
        {latestCount > 1 ? `Undo last (${formatCount(latestCount)} items)` : 'Undo last'}
      </Button>
      <Button data-autofocus="" onClick={onClose}>
        Close
      </Button>
    </ModalFooter>
  );
}

function countText(entries: readonly ItemHistoryEntry[]): string {
  const { length } = entries;
  const undoable = entries.filter(isUndoable);
  const changeCount = countChanges(undoable);
  // An item that got another key has two, which are undone together.
  const areAlone = changeCount === undoable.length;
  const undoableText = areAlone ? `${formatCount(changeCount)} undoable` : countOf(changeCount, 'undoable change');
  return `${formatCount(length)} ${length === 1 ? 'entry' : 'entries'}, ${undoableText}`;
}
