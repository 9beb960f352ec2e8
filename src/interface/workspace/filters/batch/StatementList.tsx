/*
 * Lays out numbered statements for both the confirmation dialog and the result panel, each line
 * with its number, a badge for its kind and whatever content the caller puts in.
 */
import type { ReactNode } from 'react';
import type { StatementKind } from '../../../../shared/protocol/tables';
import { classNames } from '../../../ui';
import { StatementKindBadge } from './StatementKindBadge';

interface StatementListProps {
  'aria-label': string;
  className?: string;
  children: ReactNode;
}

/** Statements one under the other, with their numbers. */
export function StatementList({ className, ...rest }: StatementListProps) {
  // `className` is taken out of the spread props so that it adds to the list's own classes instead
  // of replacing them.
  return <ol {...rest} className={classNames('select-text overflow-y-auto font-code text-bar', className)} />;
}

interface StatementLineProps {
  /** From 1. */
  number: number;
  kind: StatementKind;
  /** The whole statement, where the line shows a part of it. */
  title: string;
  /**
   * `false` is allowed so that callers can write `!ok && 'text-bad'`.
   */
  className?: string | false;
  children: ReactNode;
}

export function StatementLine({ number, kind, title, className, children }: StatementLineProps) {
  return (
    <li title={title} className={classNames('flex items-baseline gap-2 px-2.5 py-1', className)}>
      <span className="min-w-5 shrink-0 text-right text-faint tabular-nums">{number}.</span>
      <StatementKindBadge kind={kind} />
      <span className="min-w-0 flex-1 wrap-anywhere">{children}</span>
    </li>
  );
}
