import { type LosslessValue, normalizeItem } from '../../../shared/values';

/** Whether the program itself gave an item this attribute, to remember something about its row. */
export function isOwnMark(name: string): boolean {
  return name.startsWith('__sorvanta_');
}

export function withoutOwnMarks(item: LosslessValue): LosslessValue {
  for (const name in item as object) if (isOwnMark(name)) return normalizeItem(item, { stripSorvantaMeta: true });
  return item;
}
