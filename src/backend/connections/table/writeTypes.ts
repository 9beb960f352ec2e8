/** The kinds of a transaction's entries, in the order in which they are looked for. */
export const TRANSACT_ENTRY_KINDS = ['ConditionCheck', 'Put', 'Update', 'Delete'] as const;

const SAME_TYPES: { [letters: string]: string } = {
  TRANSACTWRITE: 'TRANSACT_WRITE',
  TRANSACTWRITEITEMS: 'TRANSACT_WRITE',
  PUTITEM: 'PUT',
  UPDATEITEM: 'UPDATE',
  DELETEITEM: 'DELETE',
  CONDITIONCHECK: 'CONDITION_CHECK',
};

/** One name for all spellings of a write: "PUT", "PutItem" and "put_item" are the same. */
export function normalizeWriteType(type: string): string {
  const letters = type.toUpperCase().replace(/[^A-Z]/g, '');
  return SAME_TYPES[letters] ?? (letters || 'UNKNOWN');
}
