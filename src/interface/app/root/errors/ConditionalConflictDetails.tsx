/*
 * Draws reports of writes whose conditions failed. Each report becomes an article with its advice,
 * counts of the differences, the reasons for a cancelled transaction and one section per conflict.
 * Such a section lists the differing paths and then sets the stored item beside the attempted one.
 * The values come ready compared in the report: the code here only counts, colours and formats
 * them.
 */
import type { CancellationReasonSummary, ConflictRecord, DiffEntry } from '../../../../shared/protocol/operationErrors';
import type { ConflictReport } from '../../../state/errorModal';
import { Badge, Callout, CodeBlock, Heading, PanelFrame, SectionLabel } from '../../../ui';

/** What DynamoDB had stored against what writes tried whose conditions failed, one after the other. */
export function ConflictReports({ reports }: { reports: readonly ConflictReport[] }) {
  return (
    <div className="flex min-h-0 flex-1 select-text flex-col gap-8 overflow-y-auto px-4 pb-4">
      {reports.map((report, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and its entries may be equal
        <ConditionalConflictDetails key={index} {...report} />
      ))}
    </div>
  );
}

function ConditionalConflictDetails({ item, advice, details }: ConflictReport) {
  // Reasons may be absent, and their table is then left out. An empty list of conflicts is
  // possible too and gets a sentence of its own below.
  const { conflicts, reasons = [], itemUnavailableMessage } = details;
  // Pools the entries of all conflicts in this report for the badges: two conflicts with one
  // changed path each give "2 changed".
  const diff = conflicts.flatMap(conflict => conflict.diff);
  // One conflict with an available item is enough to show the counts. With none, three zeros would
  // read as if nothing differed.
  const isCompared = conflicts.some(({ itemUnavailable }) => !itemUnavailable);
  // A single shortened diff puts the plus on all three badges, since the entries left out may be
  // of any type. One changed entry in such a diff gives "1+ changed", but also "0+ added".
  const orMore = conflicts.some(({ diffTruncated }) => diffTruncated) ? '+' : '';
  return (
    <article className="flex flex-col gap-4">
      <div>
        {item && <p className="font-code text-bar text-faint wrap-anywhere">{item}</p>}
        <p className="text-normal">{advice}</p>
      </div>
      {isCompared && (
        <div className="flex gap-2">
          {(['changed', 'added', 'removed'] as const).map(type => (
            <Badge key={type} tone={diffTone(type)} className="normal-case tracking-normal">
              {`${diff.filter(entry => entry.type === type).length}${orMore} ${type}`}
            </Badge>
          ))}
        </div>
      )}
      {reasons.length > 0 && <CancellationReasons reasons={reasons} />}
      {itemUnavailableMessage && (
        <Callout tone="warning" icon>
          {itemUnavailableMessage}
        </Callout>
      )}
      {conflicts.length === 0 && <p>No conditional-failure item was included in the transaction response.</p>}
      {conflicts.map((conflict, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and its entries may be equal
        <Conflict key={index} conflict={conflict} />
      ))}
    </article>
  );
}

/**
 * Operation indexes start at 0 and are shown from 1, so index 1 reads "#2". The index is also the
 * row's key and must not occur twice in one report.
 */
function CancellationReasons({ reasons }: { reasons: readonly CancellationReasonSummary[] }) {
  return (
    <section>
      <SectionLabel as="h3">Transaction cancellation reasons</SectionLabel>
      <table className="mt-2 w-full text-bar">
        <tbody>
          {reasons.map(({ operationIndex, operationType, code, message }) => (
            <tr key={operationIndex} className="border-line border-t align-top [&>td]:py-1 [&>td]:pr-4">
              <td className="text-faint">{`#${operationIndex + 1}`}</td>
              <td>{operationType}</td>
              <td className="font-code">{code ?? 'None'}</td>
              <td className="w-full">{message ?? '-'}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}

function Conflict({ conflict }: { conflict: ConflictRecord }) {
  const { operationIndex, operationType, reasonMessage, serverItem, attempted, diff, diffTruncated } = conflict;
  // Compared with undefined because 0 is a valid index: a plain truth test would drop "Action #1:
  // " from the first action.
  const action = operationIndex === undefined ? '' : `Action #${operationIndex + 1}: `;
  return (
    <section className="flex flex-col gap-3 border-line border-t pt-4">
      <Heading>{`${action}${operationType}`}</Heading>
      {reasonMessage && <p className="text-soft">{reasonMessage}</p>}
      {diff.length > 0 && <StructuralDiff diff={diff} />}
      {diffTruncated && <p className="text-faint">Diff truncated after 200 entries.</p>}
      <div className="grid gap-3 sm:grid-cols-2">
        <ItemText title="Server-side item">
          {serverItem ? prettyJson(serverItem) : 'The service returned no item for this action.'}
        </ItemText>
        <ItemText title={operationType === 'KEY_CHANGE' ? 'The same item with your change' : 'Attempted item / change'}>
          {prettyJson(attempted)}
        </ItemText>
      </div>
    </section>
  );
}

/**
 * Takes text that is already formatted. Long items scroll within their own frame, so that one of
 * them cannot stretch the whole dialog.
 */
function ItemText({ title, children }: { title: string; children: string }) {
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <SectionLabel>{title}</SectionLabel>
      <PanelFrame className="flex-1 bg-panel">
        <CodeBlock className="max-h-80 overflow-auto">{children}</CodeBlock>
      </PanelFrame>
    </div>
  );
}

/**
 * The keys double as the return type of diffTone, so a tone added there needs its look here.
 */
const toneLook = {
  success: 'border-good text-good',
  danger: 'border-bad text-bad',
  warning: 'border-warn text-warn',
};

/**
 * Shared by the heading and the rows to keep their columns aligned: type, path, stored value,
 * attempted value. The heading skips the first two, and has the transparent left border only so
 * that its text starts where that of the rows does.
 */
const columns = 'grid grid-cols-[5rem_1fr_1fr_1fr] gap-3 border-transparent border-l-3 px-2';

/**
 * The path serves as the key of a row, which relies on a diff naming each path once.
 */
function StructuralDiff({ diff }: { diff: readonly DiffEntry[] }) {
  return (
    <div>
      <SectionLabel as="h4">Structural diff</SectionLabel>
      <div aria-hidden className={`${columns} mt-2 text-faint text-small`}>
        <span className="col-start-3">In the table</span>
        <span>This write</span>
      </div>
      <ul className="mt-1 flex flex-col gap-1 font-code text-bar">
        {diff.map(({ type, path, serverValue, attemptedValue }) => (
          <li key={path} className={`${columns} bg-panel py-1 ${toneLook[diffTone(type)]}`}>
            <strong className="font-semibold">{type.toUpperCase()}</strong>
            <span className="text-normal wrap-anywhere">{path}</span>
            <span className="whitespace-pre-wrap text-soft wrap-anywhere">{conflictValueText(serverValue)}</span>
            <span className="whitespace-pre-wrap text-normal wrap-anywhere">{conflictValueText(attemptedValue)}</span>
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * Whatever is neither added nor removed counts as a change and gets the warning tone. Badges and
 * rows both ask here, so their colours agree.
 */
function diffTone(type: DiffEntry['type']): keyof typeof toneLook {
  if (type === 'added') return 'success';
  return type === 'removed' ? 'danger' : 'warning';
}

/**
 * Undefined means that this side has no such value and becomes "-". A null is a value and is
 * printed as "null".
 */
function conflictValueText(value: unknown): string {
  return value === undefined ? '-' : prettyJson(value);
}

/**
 * Breaks lines and indents by two spaces, which the code blocks and the pre-wrapped cells of the
 * diff keep visible.
 */
function prettyJson(value: unknown): string {
  return JSON.stringify(value, null, 2);
}
