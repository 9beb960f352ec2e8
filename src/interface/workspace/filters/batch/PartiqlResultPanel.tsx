/*
 * Shows the outcome of a PartiQL batch: a headline with state, counts, time and capacity, and
 * below it one line per statement. Statements with a result and those that were never run are
 * merged into one numbered list. isPerhapsApplied separates a plain failure from an outcome that
 * nobody knows, and this decides the wording both in the headline and in the lines.
 */
import X from 'lucide-react/icons/x';
import type { StatementBatchResult, StatementError, StatementResult } from '../../../../shared/protocol/tables';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import { withLostAnswer } from '../../../../shared/text/lostAnswer';
import { partiqlStatementKind } from '../../../../shared/text/partiql';
import type { PartiqlResult } from '../../../state/tabs';
import { classNames, IconButton, PanelFrame } from '../../../ui';
import { formatCapacity } from '../../../utils/fetchStats';
import { isPerhapsApplied } from '../../query/run/isPerhapsApplied';
import { shortenStatement } from '../../query/run/statementBatch';
import { StatementLine, StatementList } from './StatementList';

const EXCERPT_LENGTH = 90;

interface PartiqlResultPanelProps {
  result: PartiqlResult;
  onDismiss: () => void;
}

/** What became of each statement of a batch. */
export function PartiqlResultPanel({ result, onDismiss }: PartiqlResultPanelProps) {
  const { response, notRun = [] } = result;
  const { mode, results, failedIndex, error, totalConsumedCapacity = 0, durationMs } = response;
  // Either sign is enough: `failedIndex` points at one statement, while `error` belongs to the
  // response as a whole.
  const isFailed = failedIndex !== undefined || error !== undefined;
  // Numbering runs on across both lists: after 3 results, the first statement that was not run is
  // number 4. Its `ok: true` only keeps the line from being coloured as a failure; `succeeded`
  // counts `results` alone.
  const lines = [
    ...results.map(result => ({ ...result, text: resultText(result, response) })),
    ...notRun.map(statement => ({ statement, kind: partiqlStatementKind(statement), ok: true, text: 'not run' })),
  ].map((line, index) => ({ ...line, number: index + 1 }));
  const succeeded = results.filter(({ ok }) => ok).length;
  const isUncertain = results.some(result => isPerhapsApplied(result, response));
  const failure = isUncertain ? 'broke off' : 'failed';
  // With nothing known to have succeeded and the outcome in doubt, "0/2 statements ok" would claim
  // too much, so only the total is given. Otherwise the total includes the statements not run, as
  // in "3/5 statements ok".
  const isCounted = succeeded > 0 || !isUncertain;
  return (
    <PanelFrame
      role="region"
      aria-label="PartiQL results"
      className={classNames('shrink-0 select-text text-bar', isFailed && 'border-bad')}
    >
      <header className="flex items-center gap-2 bg-panel py-0.5 pr-0.5 pl-2.5 tabular-nums">
        <p className="min-w-0 flex-1">
          <strong className="font-semibold">
            {mode === 'transaction' ? 'Transaction' : 'Batch'}{' '}
            <span className={isFailed ? 'text-bad' : 'text-good'}>{isFailed ? failure : 'succeeded'}</span>
          </strong>
          , {isCounted && `${formatCount(succeeded)}/`}
          {countOf(lines.length, 'statement')}
          {isCounted && ' ok'}, {Math.round(durationMs)} ms
          {totalConsumedCapacity > 0 && `, ${formatCapacity(totalConsumedCapacity)} RCU/WCU`}
          {results.some(({ kind }) => kind === 'select') && '. Of several statements, the items are only counted.'}
        </p>
        <IconButton icon={X} label="Dismiss PartiQL results" tooltip={false} size="xs" onClick={onDismiss} />
      </header>
      {error && results.length === 0 && <p className="px-2.5 py-1 text-bad wrap-anywhere">{errorText(error)}</p>}
      <StatementList aria-label="Results of the statements" className="max-h-40">
        {lines.map(({ number, statement, kind, ok, text }) => (
          <StatementLine key={number} number={number} kind={kind} title={statement} className={!ok && 'text-bad'}>
            {text}
            <span className="text-faint">: {shortenStatement(statement, EXCERPT_LENGTH)}</span>
          </StatementLine>
        ))}
      </StatementList>
    </PanelFrame>
  );
}

/**
 * A statement can lack both success and an error of its own, for example when the whole
 * transaction was refused. It then reads "not applied", or "perhaps applied" if the answer got
 * lost.
 */
function resultText(result: StatementResult, response: StatementBatchResult): string {
  const { ok, error } = result;
  if (ok) return successText(result);
  const isUncertain = isPerhapsApplied(result, response);
  if (!error) return isUncertain ? 'perhaps applied' : 'not applied';
  return isUncertain ? withLostAnswer(errorText(error)) : errorText(error);
}

/**
 * Builds texts such as "ok, 25 items (first page)". A missing capacity is left out, whereas a
 * reported 0 is still shown.
 */
function successText(result: StatementResult): string {
  const { kind, statement, itemsReturned = 0, hasMoreItems, consumedCapacity } = result;
  const items = kind === 'select' ? `, ${countOf(itemsReturned, 'item')}${hasMoreItems ? ' (first page)' : ''}` : '';
  const capacity = consumedCapacity === undefined ? '' : `, ${formatCapacity(consumedCapacity)} CU`;
  // DynamoDB also reports success for a DELETE whose key matches no item, so "ok" alone does not
  // prove that something was removed. The note is dropped when the statement contains the word
  // RETURNING, in either case.
  const doubt = kind === 'delete' && !/\bRETURNING\b/i.test(statement) ? ' (also when there was no such item)' : '';
  return `ok${items}${capacity}${doubt}`;
}

/**
 * With code "TimeoutError" and message "socket hang up" this gives "TimeoutError: socket hang up";
 * without a code, the message alone.
 */
function errorText({ code, message }: StatementError): string {
  return code ? `${code}: ${message}` : message;
}
