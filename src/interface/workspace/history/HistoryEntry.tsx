/*
 * Draws one recorded write as a list row: when and how it was written, which item it hit, what
 * changed and the buttons that fit its state. The row keeps no state and writes nothing itself.
 * Presses go to the undo and compare functions from its props, and the row looks different once a
 * changed entry comes in. Both undo buttons go through firstClick with hasJustMoved, so that a
 * press aimed at the row that was here a moment ago does not undo this one.
 */
import { format } from 'date-fns/format';
import { memo } from 'react';
import { Badge, Button, Callout, classNames, firstClick, HelperText, type PaletteColor } from '../../ui';
import type { HistorySource, ItemHistoryEntry, UpdatesManager } from '../types';
import { type AttributeChange, diffAttributes } from '../updates/diffAttributes';
import { formatChangeLine, formatKeyText, summarizeHistoryEntry } from './entryTexts';
import { isUndoable } from './useItemHistory';

/**
 * With ten changes, eight are drawn, followed by "...and 2 more".
 */
const MAX_LINES = 8;

/**
 * A source added to HistorySource needs its label here, or the code no longer compiles.
 */
const sourceLabels: Record<HistorySource, string> = {
  grid: 'grid',
  editor: 'editor',
  bulk: 'bulk edit',
  copy: 'copy',
  partiql: 'PartiQL',
  undo: 'undo',
  mcp: 'MCP client',
};

const typeColors: Record<ItemHistoryEntry['operationType'], PaletteColor> = {
  PUT: 'blue',
  UPDATE: 'warning',
  DELETE: 'error',
  PARTIQL: 'gray',
};

const changeLook: Record<AttributeChange['type'], string> = {
  added: 'text-good',
  removed: 'text-bad',
  changed: 'text-warn',
};

interface HistoryEntryProps extends Pick<UpdatesManager, 'undo'> {
  entry: ItemHistoryEntry;
  /** Whether its undo was taken back. */
  isBack: boolean;
  compare: (entry: ItemHistoryEntry) => void;
  /** Whether another entry was in this place just now. */
  hasJustMoved: () => boolean;
}

/**
 * A row is skipped while all its props are the same by identity. A function or entry made anew on
 * each draw would draw the whole list again.
 */
export const HistoryEntry = memo(function HistoryEntry(props: HistoryEntryProps) {
  const { entry, isBack, undo, compare, hasJustMoved } = props;
  const { operationType, source, statement, note, undoOf, undoneBy, undoError } = entry;
  const keyText = formatKeyText(entry.key);
  const summary = summarizeHistoryEntry(entry);
  const changes = changesOf(entry);
  // Compares finished texts, so a lone change is left out only if the summary reads exactly like
  // its line. The length is tested first, which makes the access to the first change valid.
  const isToldBySummary = changes.length === 1 && formatChangeLine(changes[0]!) === summary;
  return (
    <li
      className={classNames(
        'px-3 py-2 [contain-intrinsic-size:auto_80px] [content-visibility:auto]',
        note && 'bg-warn-tint',
        undoneBy && 'bg-panel **:text-faint',
      )}
    >
      <div className="flex min-h-7 items-center gap-2">
        <time className="text-bar text-faint tabular-nums">{format(entry.at, 'HH:mm:ss')}</time>
        <Badge color={typeColors[operationType]} pill={false}>
          {operationType}
        </Badge>
        <Badge className="normal-case tracking-normal">{sourceLabels[source] + (undoOf ? ' (revert)' : '')}</Badge>
        <span
          title={statement ? undefined : keyText}
          className="min-w-0 flex-1 overflow-hidden text-ellipsis whitespace-pre font-code text-bar text-normal"
        >
          {statement ?? keyText}
        </span>
        {undoneBy && <span className="text-bar text-faint">{isBack ? 'undone, undo taken back' : 'undone'}</span>}
        {canCompare(entry) && (
          <Button size="xs" variant="ghost" onClick={() => compare(entry)}>
            Visual diff
          </Button>
        )}
        {isUndoable(entry) && (
          <Button size="xs" onClick={firstClick(() => undo(entry), hasJustMoved)}>
            Undo
          </Button>
        )}
        {isUndoable(entry) && undoError && (
          <Button
            size="xs"
            variant="danger"
            title="Undo this change whatever the item looks like now"
            onClick={firstClick(() => undo(entry, true), hasJustMoved)}
          >
            Force undo
          </Button>
        )}
      </div>
      <p className="whitespace-pre-wrap wrap-anywhere">{summary}</p>
      {!isToldBySummary && <ChangeLines changes={changes} />}
      {entry.isUncertain && (
        <HelperText>The answer got lost: values that others wrote just before are not known here.</HelperText>
      )}
      {undoError && (
        <Callout tone="danger" role="alert" className="mt-2">
          {undoError}
        </Callout>
      )}
    </li>
  );
});

/**
 * The attribute serves as the key, so it may come only once in the changes.
 */
function ChangeLines({ changes }: { changes: AttributeChange[] }) {
  if (changes.length === 0) return null;
  return (
    <div className="mt-1 whitespace-pre-wrap font-code text-small wrap-anywhere">
      {changes.slice(0, MAX_LINES).map(change => (
        <div key={change.attribute} className={changeLook[change.type]}>
          {formatChangeLine(change)}
        </div>
      ))}
      {changes.length > MAX_LINES && <div className="text-faint">{`...and ${changes.length - MAX_LINES} more`}</div>}
    </div>
  );
}

/**
 * With a note or an unknown result there is nothing to compare: an absent "after" would not mean
 * that the item is gone.
 */
function changesOf({ note, afterUnknown, before, after }: ItemHistoryEntry): AttributeChange[] {
  return note || afterUnknown ? [] : diffAttributes(before, after);
}

/**
 * One side is enough: a new item has no "before" and a deleted one no "after". An entry that was
 * undone can still be compared.
 */
function canCompare({ note, afterUnknown, before, after }: ItemHistoryEntry): boolean {
  return !note && !afterUnknown && Boolean(before ?? after);
}
