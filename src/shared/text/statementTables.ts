import { isWriteStatement, partiqlTarget } from './partiql';
import { parseTablePath, tablePathOf } from './tablePath';

/** The path of the table that a statement names, which need not be that of its tab. */
export function statementTablePath(statement: string, tablePath: string): string {
  const address = parseTablePath(tablePath);
  return tablePathOf({ ...address, tableName: partiqlTarget(statement)?.tableName ?? address.tableName });
}

/** The paths of the tables that statements of a tab write to. */
export function writtenTablePaths(statements: readonly string[], tablePath: string): string[] {
  return [...new Set(statements.filter(isWriteStatement).map(statement => statementTablePath(statement, tablePath)))];
}
