import { useContext, useLayoutEffect, useMemo } from 'react';
import type { ItemOperation } from '../../../../shared/protocol/tables';
import { formatCount } from '../../../../shared/text/countOf';
import { startOfDifference } from '../../../../shared/text/startOfDifference';
import {
  type AttributeType,
  attributeTypeOf,
  displayValue,
  type Item,
  type LosslessValue,
  ownMember,
} from '../../../../shared/values';
import { DetailsButton } from '../../../state/DetailsButton';
import { ErrorModalContext, type FailureChoice } from '../../../state/errorModal';
import { ItemOperationsContext } from '../../../state/operations';
import { findDataTab, TabsContext } from '../../../state/tabs';
import { Button, dismissToast, firstClick, showToast } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { pendingImageOf } from '../pendingImageOf';
import { namesText, replacedText } from '../planning/findEditedItem';
import { type ComparedWrite, changedByOthers, comparisonOf, keyText } from './comparisonOf';
import { TableOutOfView, useEnd } from './notifyOpen';
import { conflictsOf } from './notifySave';
import { waitingConflicts } from './waitingConflicts';

/** An item of which somebody else has changed the same attributes as the user. */
export interface Conflict extends ComparedWrite {
  write: ItemOperation;
  /** The item as the table holds it; absent when it is gone. */
  stored: Item | undefined;
  names: readonly string[];
  /** Whether the item is gone and cannot come back, since only some of its attributes were loaded. */
  isLost?: boolean;
  /** Its rows by the keys of their tabs, as far as these are known. Undefined in a tab that shows all items but this. */
  rows?: ReadonlyMap<string, Item | undefined> | undefined;
}

const MAX_TEXT_LENGTH = 60;

/**
 * Tells of attributes of one table that the user and somebody else have changed, and asks whose values count. The other
 * one may be the user too, with an undo or in another window. The notice goes when there is nothing left to decide.
 */
export function notifyConflicts(
  conflicts: readonly Conflict[],
  decide: (winner: 'mine' | 'theirs', latest?: readonly Conflict[]) => void,
): void {
  const id = conflictsOf(conflicts[0]?.write.tablePath ?? '');
  const latest = { conflicts };
  const choose = (winner: 'mine' | 'theirs') => () => {
    dismissToast(id);
    decide(winner, latest.conflicts);
  };
  const choices = { mine: choose('mine'), theirs: choose('theirs') };
  showToast(<ConflictNotice {...{ id, latest, choices }} />, {
    id,
    kind: 'warning',
    duration: Number.POSITIVE_INFINITY,
  });
}

interface ConflictNoticeProps {
  id: string;
  /** As the rows have shown them last: others may have taken their place by now, or older ones in another tab. */
  latest: { conflicts: readonly Conflict[] };
  choices: Readonly<Record<'mine' | 'theirs', () => void>>;
}

/** Speaks of those only that are not settled in another way, as by the next read of the rows. */
function ConflictNotice({ id, latest, choices: { mine, theirs } }: ConflictNoticeProps) {
  const { tablePath = '' } = latest.conflicts[0]?.write ?? {};
  const operations = useStoreSelector(ItemOperationsContext, state => state);
  const tab = useStoreSelector(TabsContext, state => findDataTab(state, { tablePath }));
  const open = useMemo(() => waitingConflicts(latest.conflicts, operations, tab), [latest, operations, tab]);
  useLayoutEffect(() => {
    latest.conflicts = open;
  }, [latest, open]);
  useEnd(open.length === 0, id);

  const areLost = open.every(({ isLost }) => isLost);
  // Whoever has looked at the first item only must not decide for others unawares.
  const place = open.length > 1 ? ' in all items' : '';
  const choices = areLost
    ? [{ label: `Discard${place}`, choose: theirs }]
    : [
        { label: `Take theirs${place}`, choose: theirs },
        { label: `Save mine${place}`, choose: mine },
      ];
  return (
    <>
      <TableOutOfView tablePath={tablePath} />
      {conflictText(open)}
      <span className="mt-2 flex flex-wrap gap-2">
        <DetailsButton
          label="Compare"
          details={() => comparisonOf(open, choices, areLost ? '' : 'Save yours, or take theirs.')}
        />
        <ChoiceButtons choices={choices} />
      </span>
    </>
  );
}

/** The comparison may be open beside the notice. */
function ChoiceButtons({ choices }: { choices: readonly FailureChoice[] }) {
  const details = useContext(ErrorModalContext.storeContext);
  const closeComparison = () => {
    const shown = details.getState().choices ?? [];
    if (shown.some(({ choose }) => choose === choices[0]?.choose)) details.dispatch({ type: 'HIDE_MODAL' });
  };
  return choices.map(({ label, choose }) => (
    <Button
      key={label}
      size="xs"
      onClick={firstClick(() => {
        closeComparison();
        choose();
      })}
    >
      {label}
    </Button>
  ));
}

/** Whether the notice has all that somebody else has written, so that the user can decide without the comparison. */
export function isWhollyShown([conflict, ...others]: readonly Conflict[]): boolean {
  if (!conflict?.stored || others.length > 0 || conflict.names.length > 1) return false;
  const value = ownMember(conflict.stored, conflict.names[0] ?? '');
  return value === undefined || displayValue(value).length <= MAX_TEXT_LENGTH;
}

function conflictText(conflicts: readonly Conflict[]): string {
  const [first, ...others] = conflicts;
  if (!first) return '';
  const isSingle = others.length === 0 && (first.names.length === 1 || !first.stored);
  return isSingle ? textOfOne(first) : textOfSeveral(first, conflicts);
}

function textOfSeveral(first: Conflict, conflicts: readonly Conflict[]): string {
  // Of another item or one that is gone, nobody can say that the user's attributes have changed.
  const same = conflicts.filter(({ stored, isOther }) => stored && !isOther);
  const areAlike = new Set(same.map(({ names }) => names.toSorted().join())).size === 1;
  const names = areAlike ? namesText(same[0]!.names) : 'attributes that you changed';
  const items = conflicts.length > 1 ? `${formatCount(conflicts.length)} items` : `item ${keyText(first.write)}`;
  const either = same.length > 0 ? `${names}, or ` : '';
  const reason = conflicts.some(({ isOther }) => isOther)
    ? `others have changed ${either}so much that another item may have the key.`
    : `the table holds something else than you saw in ${names}.`;
  const start = `None of your changes of ${items} was saved:`;
  const gone = conflicts.filter(({ stored }) => !stored);
  if (gone.length === 0) return `${start} ${reason}`;
  const areAllGone = gone.length === conflicts.length;
  const text = areAllGone ? start : `${start} ${reason}`;
  const some = gone.length === 1 ? 'One of them was' : `${formatCount(gone.length)} were`;
  const event = `${areAllGone ? 'they were' : some} deleted there`;
  const lost = gone.filter(({ isLost }) => isLost).length;
  if (lost === gone.length) return `${text} ${event}, and cannot be brought back.`;
  const returning = lost === 0 ? '' : `${formatCount(gone.length - lost)} of them `;
  return `${text} ${event}, and ${returning}would come back with "Save mine".`;
}

function textOfOne(conflict: Conflict): string {
  const { write, seen, stored, names, isOther, isLost } = conflict;
  const [name = ''] = names;
  const start = `Your change of item ${keyText(write)} is not in the table:`;
  if (isLost) {
    return `${start} the item was deleted there meanwhile. Only some of its attributes were loaded, so it cannot be saved as a new one.`;
  }
  if (!stored) {
    return `${start} the item was deleted there meanwhile. Save it with your change as a new one, or let it go.`;
  }
  if (isOther && write.keyChange && Object.hasOwn(write.keyChange.newKey, name)) {
    return `${start} another item may have this key now. "Save mine" gives the new key to that one.`;
  }
  const [held, wanted] = [stored, pendingImageOf(write, stored)].map(item => ownMember(item, name));
  const before = seen && ownMember(seen, name);
  // In a list, both may have changed other places: each is shown where it differs from what the user saw.
  const seenPair = [excerptOf(held, before ?? wanted), excerptOf(wanted, before ?? held)] as const;
  const isSame = seenPair[0] === seenPair[1];
  const [theirs, mine] = isSame ? [excerptOf(held, wanted), excerptOf(wanted, held)] : seenPair;
  const event = before === undefined ? 'has a value there that you did not see' : 'was changed there meanwhile';
  const reason = isOther
    ? `${replacedText(changedByOthers(conflict))} changed there, so another item may have this key now. For "${name}",`
    : `"${name}" ${event}.`;
  // Where both look the same, one may be the text "2" and the other the number.
  const [theirType, myType] = theirs === mine ? [typeNameOf(held), typeNameOf(wanted)] : ['', ''];
  return `${start} ${reason} ${isOther ? 'the' : 'The'} table holds ${theirType}${theirs}, yours is ${myType}${mine}.`;
}

function typeNameOf(value: LosslessValue | undefined): string {
  const name = TYPE_NAMES[attributeTypeOf(value)];
  return name ? `${name} ` : '';
}

const TYPE_NAMES: Partial<Record<AttributeType, string>> = {
  S: 'the text',
  N: 'the number',
  BOOL: 'the boolean',
  NULL: 'the null value',
};

/** As much of the value as there is room for, from where one sees how it differs from the other. */
function excerptOf(value: LosslessValue | undefined, other: LosslessValue | undefined): string {
  if (value === undefined) return 'no value';
  const text = displayValue(value);
  const start = startOfDifference(text, other === undefined ? '' : displayValue(other), MAX_TEXT_LENGTH);
  const end = start + MAX_TEXT_LENGTH;
  return `"${start > 0 ? '…' : ''}${text.slice(start, end)}${text.length > end ? '…' : ''}"`;
}
