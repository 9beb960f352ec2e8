/*
 * Shows what was written to one table, grouped by age, with ways to take it back. The entries come
 * from useItemHistory, newest first, and everything else is derived from them: what "Undo last"
 * takes, which undos ran together and what it has to pass over. The undo functions of the updates
 * manager do the work, and the results come back as changed entries. HistoryGroups draws the list
 * and keeps rows from moving under the pointer, while the footer holds the actions on the whole
 * history.
 */
import History from 'lucide-react/icons/history';
import { useMemo, useRef, useState } from 'react';
import { formatCount } from '../../../shared/text/countOf';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { TabRecord } from '../../state/tabs';
import {
  Button,
  Callout,
  EmptyState,
  firstClick,
  HelperText,
  ModalBase,
  ModalBody,
  SectionLabel,
  useHasJustChanged,
} from '../../ui';
import { useMinutes } from '../../utils/useMinutes';
import { ItemDiffModal } from '../paths/views/ItemDiffModal';
import type { ItemHistoryEntry, UpdatesManager } from '../types';
import { broughtBackIds } from './broughtBackIds';
import { droppedText, partialUndoText } from './droppedTexts';
import { ageLabel, groupHistoryEntriesByAge } from './groupHistoryEntriesByAge';
import { HistoryEntry } from './HistoryEntry';
import { HistoryFooter } from './HistoryFooter';
import { countPassedOver, latestChange, latestUndos } from './latestChange';
import { useIsReading } from './useIsReading';
import { countChanges, useItemHistory } from './useItemHistory';
import { useSteadyTime } from './useSteadyTime';

/** A bulk edit can leave thousands of entries. */
const ENTRIES_PER_STEP = 100;

/** In pixels, of the lowest entry. */
const ENTRY_HEIGHT = 60;

export interface ItemHistoryModalProps {
  isVisible: boolean;
  onClose: () => void;
  tab: TabRecord;
  updatesManager: UpdatesManager;
  /** In milliseconds since 1970; by default the clock. */
  now?: () => number;
}

/** What was written to the table of the tab, and the ways to take it back. */
export function ItemHistoryModal({ isVisible, onClose, tab, updatesManager, now = Date.now }: ItemHistoryModalProps) {
  const { entries, dropped, clear } = useItemHistory(tab.tablePath);
  // The entry whose diff is open. Its setter is handed down as "compare" and stays the same
  // function, so the memoized rows need not be drawn again.
  const [compared, setCompared] = useState<ItemHistoryEntry>();
  // Holds a path and not a flag, because the modal may go on to another table, which was not
  // cleared. Entries that come later hide the message by themselves.
  const [clearedPath, setClearedPath] = useState<string>();
  // The same array goes to the footer and to partialUndoText, so the warning speaks of exactly
  // what the button will undo.
  const latest = useMemo(() => latestChange(entries), [entries]);
  const undone = useMemo(() => latestUndos(entries), [entries]);
  // Counts changes and not entries: the undo of a changed key leaves two entries but is one
  // change. The offer appears from two changes on.
  const undoneCount = useMemo(() => countChanges(undone), [undone]);
  const partialUndo = partialUndoText(latest, dropped);
  const passedCount = useMemo(() => countPassedOver(entries), [entries]);
  // Dropped entries alone also count as history: they keep the empty state away and "Clear"
  // enabled.
  const olderChanges = droppedText(dropped);
  const clearAll = () => {
    clear();
    setClearedPath(tab.tablePath);
  };

  return (
    <>
      <ModalBase
        isVisible={isVisible}
        onClose={onClose}
        modalTitle={`Change history of ${parseTablePath(tab.tablePath).tableName}`}
        className="sm:h-[min(680px,90vh)] sm:w-[min(900px,95vw)]"
        content={() => (
          <ModalBody>
            <HelperText>
              Saved edits, bulk edits, finished PartiQL writes, undos and writes of MCP clients, newest first: those of
              this session and earlier ones kept in this browser profile. What copies, imports, truncations, scripts and
              the Operation Builder write is not listed. Undo takes back just that change. It may refuse where the item
              has changed since; Force undo takes it back all the same.
            </HelperText>
            {partialUndo && <Callout tone="warning">{partialUndo}</Callout>}
            {undoneCount > 1 && (
              <Callout tone="info">
                {`${formatCount(undoneCount)} changes were undone together.`}
                <Button
                  variant="link"
                  size="xs"
                  className="ml-3"
                  onClick={firstClick(() => updatesManager.undoAll(undone))}
                >
                  Take the undos back
                </Button>
              </Callout>
            )}
            {latest.length > 0 && passedCount > 0 && <Callout tone="warning">{passedText(passedCount)}</Callout>}
            {entries.length === 0 && !olderChanges ? (
              <EmptyState
                icon={History}
                title={clearedPath === tab.tablePath ? 'The history was cleared' : 'No changes recorded yet'}
                description="Edit, add, delete or bulk edit items and they will show up here."
              />
            ) : (
              <HistoryGroups entries={entries} now={now} undo={updatesManager.undo} compare={setCompared} />
            )}
            {olderChanges && <HelperText>{olderChanges}</HelperText>}
          </ModalBody>
        )}
        footer={() => (
          <HistoryFooter
            entries={entries}
            latest={latest}
            clear={entries.length > 0 || olderChanges ? clearAll : undefined}
            undoAll={updatesManager.undoAll}
            onClose={onClose}
          />
        )}
      />
      {isVisible && compared && (
        <ItemDiffModal before={compared.before} after={compared.after} onClose={() => setCompared(undefined)} />
      )}
    </>
  );
}

/**
 * Shown only if there is something left to undo, since otherwise "Undo last" passes over nothing.
 */
function passedText(count: number): string {
  return count === 1
    ? 'One of the newest changes cannot be undone here. "Undo last" passes over it.'
    : `${formatCount(count)} of the newest changes cannot be undone here. "Undo last" passes over them.`;
}

interface HistoryGroupsProps extends Pick<UpdatesManager, 'undo'> {
  entries: readonly ItemHistoryEntry[];
  now: () => number;
  compare: (entry: ItemHistoryEntry) => void;
}

/**
 * Works with two times. The groups are formed with the steady time, so rows stay put while
 * somebody aims at them, and the labels are read from the clock, so they stay true. An entry
 * grouped when it was 30 seconds old can thus stand under "Last 10 minutes" two minutes later. Two
 * neighbours may then get the same label, and the second one is made invisible but keeps its
 * height.
 */
function HistoryGroups({ entries, now, undo, compare }: HistoryGroupsProps) {
  // Grows by 100 with each press and is an upper limit: fewer rows are drawn until somebody reads.
  const [shownCount, setShownCount] = useState(ENTRIES_PER_STEP);
  const list = useRef<HTMLDivElement>(null);
  const time = useSteadyTime(list, now);
  // The entries may keep their places for long, but not under a label that is no longer true.
  useMinutes();
  // Counts all entries: those that are drawn later move none.
  const sizes = groupHistoryEntriesByAge(entries, time).map(({ length }) => length);
  // Changes when a new entry comes first or an entry goes to another group, as both shift rows.
  // With "c" on top of groups of one and two entries, the text is "c 1,2". A mere redraw leaves it
  // the same.
  const hasJustMoved = useHasJustChanged(`${entries[0]?.id} ${sizes}`);
  // A running save brings new entries all the time. As long as nobody reads on, only those in sight are drawn.
  const drawnCount = useIsReading(list) ? shownCount : Math.min(shownCount, Math.ceil(innerHeight / ENTRY_HEIGHT));
  // Cuts the newest entries first and groups them after, with the same time as the sizes above, so
  // the drawn rows fall into the same groups.
  const groups = useMemo(
    () => groupHistoryEntriesByAge(entries.slice(0, drawnCount), time),
    [entries, drawnCount, time],
  );
  // Looks at all entries, so what a row says does not depend on how many are drawn.
  const backIds = useMemo(() => broughtBackIds(entries), [entries]);
  const labels = groups.map(group => ageLabel(group, now()));
  return (
    <div ref={list} className="flex flex-col gap-4">
      {groups.map((group, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a label may come twice, and a group has no other name
        <section key={index}>
          {/* The second time, only its room is left: nothing moves. */}
          <SectionLabel as="h3" className={`mb-1.5 block ${labels[index] === labels[index - 1] ? 'invisible' : ''}`}>
            {labels[index]}
          </SectionLabel>
          <ul className="divide-y divide-line overflow-hidden rounded-field border border-line">
            {group.map(entry => (
              <HistoryEntry
                key={entry.id}
                entry={entry}
                isBack={backIds.has(entry.id)}
                {...{ undo, compare, hasJustMoved }}
              />
            ))}
          </ul>
        </section>
      ))}
      {entries.length > shownCount && (
        <Button variant="ghost" className="self-center" onClick={() => setShownCount(shownCount + ENTRIES_PER_STEP)}>
          Show older changes
        </Button>
      )}
    </div>
  );
}
