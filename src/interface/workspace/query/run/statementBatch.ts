/*
 * Judges PartiQL statements by their text before they run, and words the result for display. Each
 * statement is analysed by itself for its kind, its target table and a missing WHERE; the summary
 * then adds these findings up for the whole batch. The functions keep no state, and the positions
 * in a summary refer to the order of the list that was passed in.
 */
import type { StatementKind } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { partiqlStatementKind, partiqlTarget, partiqlTokens } from '../../../../shared/text/partiql';

/**
 * DynamoDB takes at most 100 statements in one transaction.
 */
const MAX_TRANSACTION_STATEMENTS = 100;

export interface StatementAnalysis {
  /** From 0. */
  index: number;
  statement: string;
  kind: StatementKind;
  /**
   * Undefined when no target can be read from the statement; that is not counted as a mismatch.
   */
  tableName?: string | undefined;
  /** It names another table than the tab's. */
  tableMismatch: boolean;
  isDeleteWithoutWhere: boolean;
}

/** What the user should know before several statements, or one that writes, run. */
export interface BatchSummary {
  statements: StatementAnalysis[];
  total: number;
  counts: Record<StatementKind, number>;
  /**
   * Inserts, updates and deletes; a statement of unknown kind is not among them.
   */
  writes: number;
  hasSelect: boolean;
  hasUnknown: boolean;
  allWrites: boolean;
  canRunAsTransaction: boolean;
  /** Both count from 0. */
  mismatchedIndexes: number[];
  unguardedDeleteIndexes: number[];
}

export function summarizeStatementBatch(statements: readonly string[], tableName: string): BatchSummary {
  const analyses = statements.map((statement, index) => analyzeStatement(statement, index, tableName));
  // Each kind needs its 0, since adding to a missing count would give NaN. The order of the keys
  // is also the order in which describeStatementCounts names them.
  const counts: BatchSummary['counts'] = { insert: 0, update: 0, delete: 0, select: 0, unknown: 0 };
  for (const { kind } of analyses) counts[kind]++;
  const writes = counts.insert + counts.update + counts.delete;
  // An empty batch is not "all writes", so it cannot be offered as a transaction either.
  const allWrites = analyses.length > 0 && writes === analyses.length;
  return {
    statements: analyses,
    total: analyses.length,
    counts,
    writes,
    hasSelect: counts.select > 0,
    hasUnknown: counts.unknown > 0,
    allWrites,
    canRunAsTransaction: allWrites && analyses.length <= MAX_TRANSACTION_STATEMENTS,
    mismatchedIndexes: analyses.filter(({ tableMismatch }) => tableMismatch).map(({ index }) => index),
    unguardedDeleteIndexes: analyses.filter(analysis => analysis.isDeleteWithoutWhere).map(({ index }) => index),
  };
}

function analyzeStatement(statement: string, index: number, ownTable: string): StatementAnalysis {
  const kind = partiqlStatementKind(statement);
  const tableName = partiqlTarget(statement)?.tableName;
  return {
    index,
    statement,
    kind,
    tableName,
    tableMismatch: tableName !== undefined && tableName !== ownTable,
    isDeleteWithoutWhere: kind === 'delete' && !partiqlTokens(statement).some(token => token.toUpperCase() === 'WHERE'),
  };
}

/** Such as "2 inserts, 1 delete". */
export function describeStatementCounts({ counts }: BatchSummary): string {
  return Object.entries(counts)
    .filter(([, count]) => count > 0)
    .map(([kind, count]) => countOf(count, kind === 'unknown' ? 'unrecognised statement' : kind))
    .join(', ');
}

/** The statement on one line, with "…" at its end when it is too long. */
export function shortenStatement(statement: string, maxLength = 160): string {
  // Line breaks and runs of spaces inside quoted values shrink too, so the result is for showing,
  // not for running.
  const line = statement.replace(/\s+/g, ' ').trim();
  // One character is given up for "…", so a cut text has exactly maxLength characters.
  return line.length > maxLength ? `${line.slice(0, maxLength - 1)}…` : line;
}
