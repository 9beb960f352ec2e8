/*
 * Checks how a batch of statements is judged before it runs, when it may be one transaction, and
 * how its counts and texts are shown.
 */
import { expect, test } from 'vitest';
import { describeStatementCounts, shortenStatement, summarizeStatementBatch } from './statementBatch';

test('a batch tells what it will do, and where it may hurt', () => {
  // The first statement reads an index of Orders, which is no mismatch; the third has WHERE in
  // comments alone, so it still counts as unguarded.
  const summary = summarizeStatementBatch(
    [
      `UPDATE "Orders"."ByDate" SET a = 1 WHERE id = 'x'`,
      "INSERT INTO Other VALUE {'id': 1}",
      'DELETE FROM Orders /* WHERE */ -- WHERE\n',
      `DELETE FROM "Orders" WHERE id = 'x'`,
    ],
    'Orders',
  );
  expect(summary).toMatchObject({
    mismatchedIndexes: [1],
    unguardedDeleteIndexes: [2],
    writes: 4,
    canRunAsTransaction: true,
  });
  expect(describeStatementCounts(summary)).toBe('1 insert, 1 update, 2 deletes');
});

test('only up to 100 writes can be one transaction', () => {
  const canRun = (statements: string[]) => summarizeStatementBatch(statements, 'T').canRunAsTransaction;
  const writes = Array.from({ length: 100 }, () => 'DELETE FROM T');
  // In turn: 100 writes, 101 writes, 99 writes with a SELECT, and no statement.
  expect([writes, [...writes, 'DELETE FROM T'], [...writes.slice(1), 'SELECT 1'], []].map(canRun)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test('a long statement is cut to one line', () => {
  // "SELECT " takes 7 characters, the x's 152 and "…" one, which makes 160.
  expect(shortenStatement(`SELECT\n  ${'x'.repeat(200)}`)).toBe(`SELECT ${'x'.repeat(152)}…`);
  expect(shortenStatement('x'.repeat(160))).toHaveLength(160);
});
