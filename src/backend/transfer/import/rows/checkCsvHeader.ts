/** The names of the columns that the first line of a CSV file gives; fails when they cannot fill the table. */
export function checkCsvHeader(cells: readonly string[], keyNames: readonly string[]): string[] {
  if (cells.length === 0) throw new Error('CSV file has no header row.');
  const names = cells.map(cell => cell.trim());
  if (names.includes('')) throw new Error('CSV headers cannot be empty.');
  if (new Set(names).size < names.length) throw new Error('CSV headers must be unique.');
  const missing = keyNames.filter(name => !names.includes(name));
  if (missing.length === 0) return names;
  const attributes = missing.length === 1 ? 'attribute' : 'attributes';
  const problem = `CSV header is missing required key ${attributes}: ${missing.join(', ')}.`;
  // As spreadsheets save it in many countries.
  const isOneColumn = cells.length === 1 && /[;\t]/.test(cells[0]!);
  throw new Error(isOneColumn ? `${problem} The columns must be separated by commas.` : problem);
}
