/*
 * Lets the user compose one DynamoDB update from clause and condition rows and sends it for the
 * chosen items or for everything that matches. Both row lists go through
 * buildBulkUpdateExpression, and the request that comes out feeds the previews and the run. The
 * entries that a run records go to the preview and to the unseen values; its outcome also goes to
 * rest, which may then hold the keys of items still to be done. If it does, the next press sends
 * the edit to those keys alone, and the labels and texts change with it.
 */
import { useMemo, useState } from 'react';
import { countOf, formatCount } from '../../../shared/text/countOf';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import type { DialogControl } from '../../state/dialogs';
import { tellStrayText } from '../../state/strayText';
import { keyAttributeNames, type TabRecord } from '../../state/tabs';
import {
  Button,
  Callout,
  DiscardQuestion,
  firstClick,
  ModalBase,
  ModalBody,
  ModalFooter,
  useHasJustChanged,
} from '../../ui';
import { useTypedText } from '../editor/useTypedText';
import { typesIn } from '../paths/earlierItems';
import type { TypeAtPath } from '../paths/heldTypes';
import { rowSourceOf } from '../rowSource';
import { newUpdateClause, type UpdateCondition } from '../updates/updateClauses';
import { useLoadedRows } from '../useLoadedRows';
import { BulkPreview, RequestPreview } from './BulkPreview';
import { BulkResult } from './BulkResult';
import { buildBulkUpdateExpression, bulkRequestPreview } from './buildBulkUpdateExpression';
import { UpdateClauses, UpdateConditions } from './ClauseSections';
import { ProblemList } from './ProblemList';
import { RunStatus } from './RunStatus';
import { UnseenValues } from './UnseenValues';
import { useBulkPreview } from './useBulkPreview';
import { useBulkRun } from './useBulkRun';
import { useBulkSaveKeys } from './useBulkSaveKeys';
import { type BulkScope, useBulkTarget } from './useBulkTarget';
import { useEditableRows } from './useEditableRows';
import { isWithoutEffect, useRestOfEdit } from './useRestOfEdit';

export interface BulkEditModalProps extends DialogControl {
  tab: TabRecord;
  scope: BulkScope;
  /** The chosen rows; none when everything that matches is meant. */
  items: readonly Item[];
}

/** Composes one update for many items and applies it. */
export function BulkEditModal({ isVisible, onClose, tab, scope, items }: BulkEditModalProps) {
  const { tableName } = parseTablePath(tab.tablePath);
  // One clause is there from the start, since an update needs at least one; conditions are
  // optional and start empty.
  const clauses = useEditableRows(() => [newUpdateClause()]);
  const conditions = useEditableRows<UpdateCondition>(() => []);
  // On at first, because UpdateItem creates an item when its key is not in the table. The flag
  // travels beside the request and not in it, so switching it leaves the expression as it is.
  const [skipMissing, setSkipMissing] = useState(true);
  const expression = useMemo(
    () => buildBulkUpdateExpression(clauses.rows, conditions.rows, keyAttributeNames(tab.schema)),
    [clauses.rows, conditions.rows, tab.schema],
  );
  const target = useBulkTarget(tab, scope, items);
  const rest = useRestOfEdit();
  const loadedRows = useLoadedRows(tab);
  const typeAt = useMemo((): TypeAtPath => {
    // Attributes that the rows hold only in part are looked up without the loaded rows. If "tags"
    // is such an attribute, the path tags[0] asks knownTypes, while a path under a complete
    // attribute asks loadedTypes.
    const { partialAttributes } = rowSourceOf(tab);
    const [loadedTypes, knownTypes] = [typesIn(tab.tablePath, loadedRows), typesIn(tab.tablePath)];
    // In a part of a list, the values have other places.
    return path => (partialAttributes.includes(String(path[0])) ? knownTypes : loadedTypes)(path);
  }, [tab, loadedRows]);
  const preview = useBulkPreview({ tab, scope, items, loadedRows, expression, rest });
  // The state initializer runs once, so this keeps the rows of the first render. Made anew on a
  // later render, it would take values loaded since then for ones that were there at the start,
  // and would lose its notes.
  const [unseen] = useState(
    () => new UnseenValues(scope === 'selected' ? items : loadedRows, keyAttributeNames(tab.schema)),
  );
  const { work, start, cancel } = useBulkRun(tab, isVisible, {
    onRecorded: entries => {
      preview.follow(entries);
      unseen.note(entries, expression.request);
    },
    onFinished: outcome => {
      preview.finish(outcome);
      rest.follow(outcome);
      // After a run without effect, the typed text still counts as unapplied, and closing asks
      // first.
      if (!isWithoutEffect(outcome)) setApplied(typed);
      // Comes last, when the entries of the run have been noted: tell gives one warning for them
      // together and then clears them for the next run.
      unseen.tell();
    },
  });

  const { request } = expression;
  const problems = [...expression.problems, ...target.problems];
  const isRunning = work.status === 'running';
  // Asks only about the expression. Problems of the target block the Apply button through canApply
  // but leave the previews in place.
  const isReady = expression.problems.length === 0 && request.UpdateExpression !== '';
  const isSelection = scope === 'selected';
  // Undefined unless an earlier run has left keys to do; the texts below use it to tell a
  // continued edit from a full one.
  const others = rest.keys && countOf(rest.keys.length, 'other item');
  // The button that has just edited a few items must not edit all of them with the next press.
  const hasJustChanged = useHasJustChanged(others);
  // The keys that are left override those of the target, whose other fields stay as they are.
  const updated = rest.keys ? { ...target.items, keys: [...rest.keys] } : target.items;
  // Some items got no answer and there is no list of what is left. Another press would go to the
  // whole target, and an ADD would then count twice for items that were updated already.
  const isOver = rest.isInDoubt && !rest.keys;
  const canApply = isReady && !isRunning && !isOver && problems.length === 0 && updated !== undefined;
  const edit = JSON.stringify(request);
  // Another one may have gone on with the others.
  const [editOfAll, setEditOfAll] = useState('');
  // True only if a press would repeat the last edit on everything: the run has updated something,
  // no others are left, and the request is the one stored for all.
  const isAgain = work.status === 'finished' && work.result.updated > 0 && !others && edit === editOfAll;
  const everything = isSelection ? countOf(items.length, 'item') : 'all matching';
  const applyLabel = others ? `Apply to the ${others}` : `Apply ${isAgain ? 'again ' : ''}to ${everything}`;
  // A selection of 12 can leave no more than 12 others. Without a selection the count is not known
  // here, so a fixed number is used.
  const mostOthers = isSelection ? items.length : 10_000;
  const otherLabels = [`Apply again to ${everything}`, `Apply to the ${countOf(mostOthers, 'other item')}`];
  function applyBulkEdit(): void {
    if (!updated) return;
    // Rows loaded since the opening count as seen from now on. This has to happen before the run,
    // whose entries are compared with them.
    unseen.see(loadedRows);
    // Say edit A leaves 5 of 20 items. A for those 5 keeps A stored, so the label then offers to
    // apply it again. B for those 5 clears it, because neither edit has gone to all 20.
    setEditOfAll(!rest.keys || edit === editOfAll ? edit : '');
    void start({ ...request, ...updated, skipMissing }, { isContinued: rest.keys !== undefined });
  }

  // Only paths and values count as typed; changing just an action, an operator or a type does not
  // make closing ask.
  const typed = [...clauses.rows, ...conditions.rows].map(({ path, value }) => path + value).join('');
  const [applied, setApplied] = useState('');
  const [isAsking, setAsking] = useState(false);
  const isUnapplied = typed !== '' && typed !== applied && !isRunning;
  useTypedText(isVisible && isUnapplied);
  // The label is handed over only while there is something new to apply and the button would allow
  // it.
  const content = useBulkSaveKeys({
    tablePath: tab.tablePath,
    applyLabel: isVisible && isUnapplied && canApply ? applyLabel : undefined,
  });
  // During a run isUnapplied is false, so closing does not ask then.
  const close = () => (isUnapplied ? setAsking(true) : onClose());

  return (
    <>
      <ModalBase
        isVisible={isVisible}
        onClose={close}
        isBusy={isRunning}
        allowCloseWhileBusy
        modalTitle={`Bulk edit ${isSelection ? countOf(items.length, 'item') : 'all matching items'} in ${tableName}`}
        // What comes while the user types must not move the fields.
        className="h-[min(700px,88vh)] sm:w-[min(860px,95vw)]"
        content={() => (
          <ModalBody>
            {target.items && (
              <p>
                One UpdateItem per item is sent to <b className="text-normal">{others ?? target.description}</b>
                {!isSelection && !others && ' (paged through on the server)'}. The previous image of every updated item
                is kept in the History panel so the change can be undone.
              </p>
            )}
            {target.items && !isSelection && !others && (
              <p className="wrap-anywhere">
                {target.filter && (
                  <>
                    Their filter is <b className="whitespace-pre-wrap font-code text-normal">{target.filter}</b>.{' '}
                  </>
                )}
                What was typed into the filter bar since does not count.
              </p>
            )}
            <div ref={content} className="contents" onKeyDownCapture={tellStrayText}>
              <UpdateClauses {...{ clauses, typeAt }} isDisabled={isRunning} />
              <UpdateConditions {...{ conditions, typeAt, skipMissing, setSkipMissing }} isDisabled={isRunning} />
            </div>
            <ProblemList problems={problems.filter(problem => !expression.unfinished?.includes(problem))} />
            {isReady && (
              <RequestPreview checks={[...(skipMissing ? ['exists'] : []), ...(target.filter ? ['matches'] : [])]}>
                {bulkRequestPreview(request)}
              </RequestPreview>
            )}
            {isReady && preview.rows.length > 0 && (
              <BulkPreview
                rows={preview.rows}
                total={others ?? (isSelection ? formatCount(items.length) : 'the current rows')}
                isAgain={isAgain}
                isPartial={!rowSourceOf(tab).complete}
                skipped={[
                  ...(conditions.rows.length > 0 ? ['do not meet the conditions'] : []),
                  ...(target.filter ? ['no longer match the filter'] : []),
                ]}
              />
            )}
            {rest.isInDoubt && !isRunning && (
              <Callout tone="warning">
                Some items got no answer and may have been updated all the same. The History panel does not know them,
                so an undo leaves them out. Look at them before you edit them again.
              </Callout>
            )}
            {work.status === 'finished' && <BulkResult result={work.result} />}
          </ModalBody>
        )}
        footer={() => (
          <ModalFooter start={isRunning && <RunStatus progress={work.progress} />}>
            {/* Takes the focus at the end: another Enter would apply everything twice. */}
            <Button key={work.status} autoFocus={work.status === 'finished'} onClick={isRunning ? cancel : close}>
              {work.status === 'finished' ? 'Close' : 'Cancel'}
            </Button>
            <Button
              variant="accent"
              otherTexts={otherLabels}
              isLoading={isRunning}
              isDisabled={!canApply}
              onClick={firstClick(applyBulkEdit, () => !others && hasJustChanged())}
            >
              {isRunning ? 'Applying...' : applyLabel}
            </Button>
          </ModalFooter>
        )}
      />
      <DiscardQuestion
        isVisible={isVisible && isAsking}
        text={applied === '' ? 'The bulk edit was not applied.' : 'What you have typed last was not applied.'}
        onKeep={() => setAsking(false)}
        onDiscard={onClose}
      />
    </>
  );
}
