import type { Item } from '../../../shared/values';
import { createItemFormStore, type ItemFormStore } from './form/itemFormStore';
import { isJsonObject, parseEditorText } from './text/editorText';

/** An item as it is being edited: as text, or entry by entry. */
export type Draft = TextDraft | FormDraft;

export interface TextDraft {
  view: 'json';
  text: string;
  isDynamoJson: boolean;
}

export interface FormDraft {
  view: 'form';
  /** The item that the form began with. */
  item: Item;
  store: ItemFormStore;
}

export function textDraft(text: string, isDynamoJson = false): TextDraft {
  return { view: 'json', text, isDynamoJson };
}

export function formDraft(item: Item): FormDraft {
  return { view: 'form', item, store: createItemFormStore(item) };
}

/** Begins with a text, in the wanted view when the text allows it. */
export function startDraft(text: string, view: Draft['view']): Draft {
  const { value } = view === 'form' ? parseEditorText(text, false) : {};
  return isJsonObject(value) ? formDraft(value) : textDraft(text);
}
