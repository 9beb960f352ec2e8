import type { KeyboardEvent } from 'react';
import { flushSync } from 'react-dom';

const FIELD = '.editable-cell-input';

/** Tab goes along the item and stops at its ends; the arrows go to the same attribute of the next items. */
export function moveBetweenFields(event: KeyboardEvent<HTMLInputElement>): void {
  const field = event.currentTarget;
  const fields = fieldsInReach(event.key, field);
  if (!fields) return;
  event.preventDefault();
  const isBack = event.key === 'ArrowUp' || event.shiftKey;
  const next = fields[fields.indexOf(field) + (isBack ? -1 : 1)];
  // With the focus, a field shows its template, and only what is there then can be selected.
  flushSync(() => next?.focus());
  next?.select();
}

function fieldsInReach(key: string, field: HTMLElement): HTMLInputElement[] | undefined {
  if (key === 'Tab') return [...(field.closest('[role=row]')?.querySelectorAll<HTMLInputElement>(FIELD) ?? [])];
  if (key !== 'ArrowUp' && key !== 'ArrowDown') return undefined;
  const column = columnOf(field);
  const fields = field.closest('[role=table]')?.querySelectorAll<HTMLInputElement>(FIELD) ?? [];
  return [...fields].filter(other => columnOf(other) === column);
}

function columnOf(field: HTMLElement): string | undefined {
  return field.closest<HTMLElement>('[data-column]')?.dataset.column;
}
