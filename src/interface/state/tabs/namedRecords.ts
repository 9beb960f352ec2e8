interface Named {
  name: string;
}

export function findNamed<T extends Named>(records: readonly T[], name: string): T | undefined {
  return records.find(record => record.name === name);
}

/** Puts the record in the place of the one with its name, or at the end when there is none. */
export function putInPlace<T extends Named>(records: readonly T[], record: T): T[] {
  const isKnown = records.some(({ name }) => name === record.name);
  return isKnown ? records.map(other => (other.name === record.name ? record : other)) : [...records, record];
}

/** Puts the record at the end, where the one with its name goes away. */
export function putLast<T extends Named>(records: readonly T[], record: T): T[] {
  return [...records.filter(({ name }) => name !== record.name), record];
}
