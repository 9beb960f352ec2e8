import type { TableDescription } from '../protocol/tables';

/** Tells a table from others of its name: those of other accounts, and those that were there before or came after it. */
export function tableIdOf({ TableId, CreationDateTime }: TableDescription): string | undefined {
  if (TableId) return TableId;
  return CreationDateTime && String(new Date(CreationDateTime).getTime());
}
