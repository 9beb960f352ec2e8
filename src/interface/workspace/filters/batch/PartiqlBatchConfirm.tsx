/*
 * Asks for confirmation before a list of PartiQL statements runs. summarizeStatementBatch derives
 * counts, table mismatches, DELETE statements without WHERE and fitness for a transaction from the
 * list, and the parts of the dialog draw from that one summary. The user's answer is local state
 * tied to the list it was given for. Nothing is run here: `onConfirm` passes the choice to the
 * owner, which reports progress through `isRunning` and closes the dialog through `isVisible`.
 */
import { useState } from 'react';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import { Button, Callout, Checkbox, Input, ModalBase, ModalBody, ModalFooter, PanelFrame } from '../../../ui';
import {
  type BatchSummary,
  describeStatementCounts,
  shortenStatement,
  summarizeStatementBatch,
} from '../../query/run/statementBatch';
import { StatementLine, StatementList } from './StatementList';

/** What has to be typed before a table is emptied. */
const CONFIRMATION = 'DELETE';

interface PartiqlBatchConfirmProps {
  isVisible: boolean;
  /** Every run brings a list of its own. */
  statements: readonly string[];
  /** The table of the tab. */
  tableName: string;
  /**
   * While true, the buttons, the checkbox and the text field are disabled, and `confirm` does
   * nothing.
   */
  isRunning: boolean;
  onClose: () => void;
  /**
   * `asTransaction` is true only if the user chose it and the statements allow it.
   */
  onConfirm: (choice: { asTransaction: boolean }) => void;
}

/** Shows what statements are about to do, and asks whether they shall. */
export function PartiqlBatchConfirm(props: PartiqlBatchConfirmProps) {
  const { isVisible, statements, tableName, isRunning, onClose, onConfirm } = props;
  // The list is kept beside the answer, so that a word typed for one batch can't confirm the next.
  const [answer, setAnswer] = useState({ statements, wantsTransaction: false, typed: '' });
  // Setting state while rendering makes React render again at once with the fresh answer, before
  // the old one is shown. The lists are compared by identity, so the owner must pass the same
  // array for as long as the dialog is open: a new array at each render would reset the answer
  // endlessly.
  if (answer.statements !== statements) setAnswer({ statements, wantsTransaction: false, typed: '' });

  const summary = summarizeStatementBatch(statements, tableName);
  const { total, writes, canRunAsTransaction, unguardedDeleteIndexes } = summary;
  // The word is needed only if some DELETE has no WHERE clause. The comparison is exact, so
  // "delete" or "DELETE " with a space keeps the button disabled.
  const isConfirmed = unguardedDeleteIndexes.length === 0 || answer.typed === CONFIRMATION;
  const canRun = total > 0 && isConfirmed && !isRunning;
  // The wish is stored apart from whether it can be met. The checkbox shows the combined value, so
  // it never appears ticked for a batch that can't run as a transaction.
  const asTransaction = answer.wantsTransaction && canRunAsTransaction;
  const runText = `Run ${countOf(total, 'statement')}`;
  // Checks `canRun` itself because the modal also gets this function as `onSubmit`, a way that
  // does not pass through the disabled button.
  const confirm = () => canRun && onConfirm({ asTransaction });

  return (
    <ModalBase
      isVisible={isVisible}
      isBusy={isRunning}
      modalTitle={writes > 0 ? 'Run PartiQL write statements' : 'Run PartiQL statements'}
      onClose={onClose}
      onSubmit={confirm}
      className="sm:w-160"
      content={() => (
        <ModalBody>
          <Consequences summary={summary} tableName={tableName} />
          <BatchStatements summary={summary} />
          <Checkbox
            label="Run as a transaction"
            hint={transactionHint(summary)}
            isSelected={asTransaction}
            isDisabled={!canRunAsTransaction || isRunning}
            onChange={wantsTransaction => setAnswer({ ...answer, wantsTransaction })}
          />
          {unguardedDeleteIndexes.length > 0 && (
            <div className="flex flex-col gap-2">
              <p className="text-bad">
                {unguardedDeleteIndexes.length === 1
                  ? 'A DELETE statement has no WHERE clause.'
                  : `${unguardedDeleteIndexes.length} DELETE statements have no WHERE clause.`}{' '}
                Type <strong>{CONFIRMATION}</strong> to confirm.
              </p>
              <Input
                aria-label={`Type ${CONFIRMATION} to confirm`}
                placeholder={`Type ${CONFIRMATION}`}
                value={answer.typed}
                onChange={typed => setAnswer({ ...answer, typed })}
                isDisabled={isRunning}
                inputProps={{ autoComplete: 'off', spellCheck: false, 'data-autofocus': '' }}
              />
            </div>
          )}
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button isDisabled={isRunning} onClick={onClose}>
            Cancel
          </Button>
          <Button
            variant={writes > 0 ? 'danger' : 'accent'}
            otherTexts={['Run as transaction', runText]}
            isDisabled={!canRun}
            onClick={confirm}
          >
            {isRunning ? 'Running...' : asTransaction ? 'Run as transaction' : runText}
          </Button>
        </ModalFooter>
      )}
    />
  );
}

/**
 * Says how many statements run, with which table's tab, and warns about those aimed elsewhere. The
 * warning does not block the run; only a DELETE without WHERE asks for more than a click.
 */
function Consequences({ summary, tableName }: { summary: BatchSummary; tableName: string }) {
  // The indexes count from 0 and the texts from 1: `[0, 2]` reads "Statements 1, 3 target a table
  // other than" the one of the tab. These numbers match those in the list below the warning.
  const { total, writes, mismatchedIndexes } = summary;
  const isOne = mismatchedIndexes.length === 1;
  return (
    <>
      <p>
        You are about to run <strong>{formatCount(total)}</strong> statement{total === 1 ? '' : 's'} (
        {describeStatementCounts(summary)}) with the credentials of this tab (table <strong>{tableName}</strong>).
        {writes > 0 && (
          <>
            {' '}
            Writes are applied immediately and <strong>cannot be undone</strong>.
          </>
        )}
      </p>
      {mismatchedIndexes.length > 0 && (
        <Callout tone="warning" icon>
          Statement{isOne ? '' : 's'} {mismatchedIndexes.map(index => index + 1).join(', ')} target{isOne ? 's' : ''} a
          table other than <strong>{tableName}</strong>. Double-check the table name before running.
        </Callout>
      )}
    </>
  );
}

/**
 * Each line shows a shortened statement and keeps the whole one in its title. The index is a sound
 * key, as the lines are never reordered within a list.
 */
function BatchStatements({ summary }: { summary: BatchSummary }) {
  return (
    <PanelFrame>
      <StatementList aria-label="Statements" className="max-h-60">
        {summary.statements.map(({ index, statement, kind, tableName, tableMismatch, isDeleteWithoutWhere }) => (
          <StatementLine key={index} number={index + 1} kind={kind} title={statement}>
            {shortenStatement(statement)}
            {tableMismatch && <span className="text-warn"> (table "{tableName}")</span>}
            {isDeleteWithoutWhere && <span className="text-bad"> (DELETE without WHERE)</span>}
          </StatementLine>
        ))}
      </StatementList>
    </PanelFrame>
  );
}

/**
 * The order of the cases matters. An empty list gets no hint, and a list with anything but writes
 * is told so first. The limit of 100 is named only for a list of nothing but writes that still
 * can't run as a transaction.
 */
function transactionHint({ canRunAsTransaction, allWrites, total }: BatchSummary): string | undefined {
  if (canRunAsTransaction) return 'ExecuteTransaction: every statement succeeds or none is applied.';
  if (total === 0) return undefined;
  return allWrites
    ? 'A transaction holds at most 100 statements.'
    : 'Only INSERT, UPDATE and DELETE statements can run in a transaction.';
}
