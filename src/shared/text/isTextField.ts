const FIELDS_WITHOUT_TEXT = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'];

/** What the elements of a page have, as far as it counts here. */
interface ElementTraits {
  localName: string;
  type: string;
  isContentEditable: boolean;
  editContext: unknown;
}

/** Whether the target of an event is an element where the user can write. */
export function isTextField(target: unknown): boolean {
  const { localName, type = '', isContentEditable, editContext } = (target ?? {}) as Partial<ElementTraits>;
  if (localName === 'input') return !FIELDS_WITHOUT_TEXT.includes(type);
  // Code editors may take their text from an element that is not editable in itself.
  return localName === 'textarea' || isContentEditable === true || Boolean(editContext);
}
