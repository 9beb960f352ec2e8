import { focusFirst } from '../../ui';

/** Whoever wants the text goes on in it. Takes an element of the same editor, which may show no text. */
export function focusItemText(element: Element): void {
  const text = element.closest('[role=dialog]')?.querySelector<HTMLElement>('.code-editor');
  if (text) focusFirst(text);
}
