import { readQueryHistory } from '../saved/queryHistory';

/** As they were typed, with their parameters: the history has values in place of these. */
const ran = new Set<string>();

export function noteRun(statement: string): void {
  ran.add(statement);
}

/** Whether nothing remembers the statement, since it was typed and never ran. */
export function isOnlyTyped(statement: string): boolean {
  return !ran.has(statement) && readQueryHistory().every(({ sqlQuery }) => sqlQuery !== statement);
}
