/*
 * Lets the user copy the chosen rows into another table and follows the copy from choice to
 * result. Choosing a table in TargetPicker reads its key schema, which fills in a default mapping;
 * CopySettings then edits mapping and mode. copy() sends the rows in chunks, translates the result
 * back to the rows of the dialog, refetches the target and notifies the user. The work state
 * drives all of this: it locks the controls while copying and holds the result afterwards.
 */
import { useContext, useMemo, useState } from 'react';
import type { CopyItemsResult, CopyMode, KeyMapping } from '../../../shared/protocol/tableTools';
import { countOf, formatCount } from '../../../shared/text/countOf';
import { parseTablePath, tablePathOf } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import type { DialogControl } from '../../state/dialogs';
import { keyAttributeNames, refetchTables, type TabRecord, TabsContext } from '../../state/tabs';
import { Button, firstClick, HelperText, ModalBase, ModalBody, ModalFooter, Spinner } from '../../ui';
import { rowSourceOf } from '../rowSource';
import { latestOf, useLoadedRows } from '../useLoadedRows';
import { CopyResult } from './CopyResult';
import { CopySettings } from './CopySettings';
import { copyItemsInChunks } from './copyItemsInChunks';
import { collectSourceAttributes, defaultKeyMapping, isMappingComplete } from './copyTargets';
import { countUnanswered, notifyCopied } from './notifyCopied';
import { resultOfAllRows, rowsToCopy } from './rowsToCopy';
import { TargetPicker } from './TargetPicker';
import { type ChosenTarget, useChosenTarget } from './useChosenTarget';

export interface CopyToTableModalProps extends DialogControl {
  tab: TabRecord;
  /** The chosen ones as they are shown, unsaved changes included. */
  rows: readonly Item[];
  /** Those that are not saved yet as they are shown. */
  changed?: readonly Item[];
}

/**
 * One shared array, so that the default of changed is the same reference on each render; a new []
 * would make the items memo run again every time.
 */
const NO_ROWS: readonly Item[] = [];

/**
 * The finished state keeps the mode of that copy, because the user can pick another one while its
 * result is still shown.
 */
type Work =
  | { status: 'idle' }
  | { status: 'copying'; done: number }
  | { status: 'finished'; result: CopyItemsResult; mode: CopyMode };

/** Copies rows into another table, which may have another key. */
export function CopyToTableModal({ isVisible, onClose, tab, rows, changed = NO_ROWS }: CopyToTableModalProps) {
  const tabs = useContext(TabsContext.storeContext);
  const rowSource = rowSourceOf(tab);
  // The table name comes from the row source and not from the tab's path, so the title, the
  // request and the table that the picker leaves out agree on where the rows came from.
  const source = { ...parseTablePath(tab.tablePath), tableName: rowSource.tableName };
  const sourcePath = tablePathOf(source);
  const loadedRows = useLoadedRows(tab);
  // Rows are sent as last read, except for unsaved ones, which stay as shown. The Set compares by
  // reference, so changed must hold the very objects that are in rows. latestOf has to keep the
  // order and length of rows, since its result is read by index.
  const items = useMemo(() => {
    const latest = latestOf(rows, loadedRows, tab.schema);
    const unsaved = new Set(changed);
    return rows.map((row, index) => (unsaved.has(row) ? row : latest[index]!));
  }, [rows, changed, loadedRows, tab.schema]);
  const sourceAttributes = useMemo(() => collectSourceAttributes(keyAttributeNames(tab.schema), items), [tab, items]);
  const [mapping, setMapping] = useState<KeyMapping>({});
  const [mode, setMode] = useState<CopyMode>('skip-existing');
  const [work, setWork] = useState<Work>({ status: 'idle' });
  // Runs with the schema of the newly chosen table and replaces the whole mapping, as the key
  // attributes of the previous target may not exist in this one.
  const { target, choose } = useChosenTarget(schema => setMapping(defaultKeyMapping(schema, sourceAttributes)));

  const isBusy = work.status === 'copying';
  const isFinished = work.status === 'finished';
  // Also narrows target to its ready state, which is what lets copy() read target.schema and
  // target.table.
  const canCopy = !isBusy && target?.status === 'ready' && isMappingComplete(target.schema, mapping);
  const count = countOf(items.length, 'item');

  async function copy(): Promise<void> {
    // The button is disabled in this case, but the dialog's onSubmit calls copy() as well, so the
    // check is needed here, too.
    if (!canCopy) return;
    setWork({ status: 'copying', done: 0 });
    const { tablePath: targetTablePath, tableName } = target.table;
    const request = { sourceTablePath: sourcePath, targetTablePath, mode, keyMapping: mapping } as const;
    // Places are indexes into items. If 250 rows get the same key while overwriting, places is
    // [249] and a single row is sent.
    const places = rowsToCopy(items, { schema: target.schema, mapping, mode });
    const sent = places.map(place => items[place]!);
    const resultOfSent = await copyItemsInChunks({ action: 'copy', ...request, items: sent }, done =>
      setWork({ status: 'copying', done }),
    );
    // Failures come back with their index among the sent rows. This turns it into the index among
    // all items, so index 0 of places [249] becomes 249, and counts the rows that were held back
    // as skipped.
    const result = resultOfAllRows(resultOfSent, places, items.length);
    setWork({ status: 'finished', result, mode });
    // Unanswered items count here because the table may have taken them; if rows were just skipped
    // or refused, the target is not read again.
    if (result.copied + countUnanswered(result.failed) > 0) refetchTables(tabs, [targetTablePath]);
    notifyCopied(result, items.length, tableName);
  }

  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      onSubmit={() => void copy()}
      isBusy={isBusy}
      modalTitle={`Copy ${count} from ${source.tableName} to table...`}
      className="sm:h-[min(680px,90vh)] sm:w-[min(960px,95vw)]"
      noContentOverflow
      content={() => (
        <div className="grid min-h-0 flex-1 grid-cols-[280px_minmax(0,1fr)]">
          <div className="flex min-h-0 flex-col border-line border-r bg-panel">
            <TargetPicker
              sourcePath={sourcePath}
              chosenPath={target?.table.tablePath}
              isDisabled={isBusy}
              onChoose={table => {
                // Clears the result of the previous target first, or it would stand below the
                // settings of the new one.
                setWork({ status: 'idle' });
                void choose(table);
              }}
            />
          </div>
          <ModalBody className="min-h-0 overflow-y-auto">
            <CopySettings
              {...{ target, items, mapping, setMapping, mode, setMode, sourceAttributes }}
              isPartial={!rowSource.complete}
              hasChanges={changed.length > 0}
              isDisabled={isBusy}
            />
            {isFinished && <CopyResult result={work.result} mode={work.mode} total={items.length} />}
          </ModalBody>
        </div>
      )}
      footer={() => (
        <ModalFooter start={<CopyStatus target={target} work={work} total={items.length} />}>
          <Button isDisabled={isBusy} onClick={onClose}>
            {isFinished ? 'Close' : 'Cancel'}
          </Button>
          <Button
            variant="accent"
            otherTexts={['Copying...', 'Copy again', `Copy ${count}`]}
            isLoading={isBusy}
            isDisabled={!canCopy}
            onClick={firstClick(() => void copy())}
          >
            {isBusy ? 'Copying...' : isFinished ? 'Copy again' : `Copy ${count}`}
          </Button>
        </ModalFooter>
      )}
    />
  );
}

function CopyStatus({ target, work, total }: { target: ChosenTarget | undefined; work: Work; total: number }) {
  if (work.status === 'copying') {
    return (
      <span className="flex items-center gap-2 text-bar tabular-nums">
        <Spinner />
        {`Copying ${formatCount(work.done)} of ${formatCount(total)}...`}
      </span>
    );
  }
  // Idle and finished work both end here and show where the copy goes, once a table is chosen.
  if (!target) return null;
  const { profileName, region, tableName } = target.table;
  return <HelperText className="truncate">{`${profileName} / ${region} / ${tableName}`}</HelperText>;
}
