/*
 * Feeds statements with misleading quotes, comments and keywords to the PartiQL helpers, which
 * share one walk over the text outside comments. Splitting, the kind of a statement and its table
 * are checked in turn.
 */
import { expect, test } from 'vitest';
import { isWriteStatement, partiqlStatementKind, partiqlTarget, splitPartiqlStatements } from './partiql';

test.each([
  { fault: 'in a string', text: `SELECT 'a;b'; SELECT 2`, statements: [`SELECT 'a;b'`, 'SELECT 2'] },
  { fault: 'behind a doubled quote', text: `SELECT 'it''s;x'`, statements: [`SELECT 'it''s;x'`] },
  { fault: 'in a quoted name', text: 'SELECT "a;b"', statements: ['SELECT "a;b"'] },
  {
    fault: 'in a line comment',
    text: "SELECT 1 -- don't;\n; SELECT 2",
    statements: ["SELECT 1 -- don't;", 'SELECT 2'],
  },
  { fault: 'in a block comment', text: 'SELECT /*/ ; */ 1', statements: ['SELECT /*/ ; */ 1'] },
  { fault: 'behind a quote without an end', text: "SELECT 'a; DELETE", statements: ["SELECT 'a; DELETE"] },
  { fault: 'before nothing but comments', text: 'SELECT 1; -- done\n /* x */ ;', statements: ['SELECT 1'] },
])('a semicolon $fault ends no statement', ({ text, statements }) => {
  expect(splitPartiqlStatements(text)).toEqual(statements);
});

// Only the first word outside comments counts, and it must come before any sign: a leading
// parenthesis already makes the kind unknown.
test.each([
  { statement: '-- all of them\nupdate "T" SET a = 1', kind: 'update' },
  { statement: '/* SELECT */DELETE FROM T', kind: 'delete' },
  { statement: 'SELECT*FROM T', kind: 'select' },
  { statement: "EXISTS(SELECT * FROM T WHERE a = 'DELETE')", kind: 'unknown' },
  { statement: '(DELETE FROM T)', kind: 'unknown' },
])('$statement is of the kind $kind', ({ statement, kind }) => {
  expect(partiqlStatementKind(statement)).toBe(kind);
  // An unknown kind must not count as a write.
  expect(isWriteStatement(statement)).toBe(kind === 'update' || kind === 'delete');
});

// A quoted "from Other" stays one token with its quotes and so never equals the keyword. Hyphens
// belong to a word but dots do not, so `my-table.ByDate` gives three tokens.
test.each([
  { statement: 'SELECT "from Other" FROM "Orders" . "ByDate"', target: { tableName: 'Orders', indexName: 'ByDate' } },
  { statement: 'SELECT * FROM my-table.ByDate WHERE a = 1', target: { tableName: 'my-table', indexName: 'ByDate' } },
  { statement: `INSERT INTO "a""b" VALUE {'from': 'x'}`, target: { tableName: 'a"b' } },
  { statement: "UPDATE Orders SET a = 'FROM x' WHERE b = 1", target: { tableName: 'Orders' } },
  { statement: 'DELETE /* FROM Wrong */ FROM Orders', target: { tableName: 'Orders' } },
  { statement: 'SELECT 1', target: undefined },
])('$statement speaks of $target.tableName', ({ statement, target }) => {
  expect(partiqlTarget(statement)).toEqual(target);
});
