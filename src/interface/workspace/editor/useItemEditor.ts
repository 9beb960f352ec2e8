import { useEffect, useMemo, useState } from 'react';
import type { AttributeDefinition, KeySchemaElement } from '../../../shared/protocol/tables';
import { messageOf } from '../../../shared/text/causes';
import type { Item } from '../../../shared/values';
import { notifyError, notifyWarning, withdrawNotice } from '../../state/Notifications';
import { type Draft, formDraft, textDraft } from './draft';
import {
  isJsonObject,
  type ParsedText,
  parseEditorText,
  toDynamoJsonText,
  toJsonText,
  withoutList,
} from './text/editorText';
import { validateItemKeys } from './text/validateItemKeys';
import { type EditorItem, useDraft } from './useDraft';

export interface ItemEditorOptions {
  /** The item to edit, or its JSON text. */
  data?: EditorItem;
  keySchema?: readonly KeySchemaElement[] | undefined;
  attributeDefinitions?: readonly AttributeDefinition[] | undefined;
  /** Only some of its attributes are given. */
  isPartial?: boolean | undefined;
  isVisible: boolean;
  /** A save is under way; until it ends there is no other. */
  isSaving?: boolean | undefined;
  /**
   * `originalItem` is the item as it was given, unless that was no item. Gives false when the user will not save yet.
   */
  onSave: (item: Item, originalItem: Item | undefined) => unknown;
}

const UNFIT = 'unfit item';
const ENTRY_OPEN = 'Finish or cancel the entry that you are editing first.';

export type ItemEditorState = ReturnType<typeof useItemEditor>;

/** What the user has made of the item, what is wrong with it, and everything that can be done with it. */
export function useItemEditor(options: ItemEditorOptions) {
  const { data, keySchema, attributeDefinitions, isVisible, isSaving = false, onSave } = options;
  const { id, draft, formItem, isEdited, setDraft } = useDraft(data, isVisible);
  const { value, problem } = useMemo(() => readDraft(draft, formItem), [draft, formItem]);
  const errors = useMemo(
    () => (problem ? [problem] : validateItemKeys(value, keySchema, attributeDefinitions)),
    [value, problem, keySchema, attributeDefinitions],
  );
  const [handedOver, setHandedOver] = useState<unknown>();
  const [pastedItem, setPastedItem] = useState<Item>();
  /** Whether they are DynamoDB JSON: undoing the text undoes the switch. */
  const [switchedTexts] = useState(() => new Map<string, boolean>());
  const isFit = errors.length === 0;
  useEffect(() => {
    if (isFit) withdrawNotice('error', UNFIT);
  }, [isFit]);
  const isEntryOpen = hasOpenEntry(draft);
  useEffect(() => {
    if (!isEntryOpen) withdrawNotice('warning', ENTRY_OPEN);
  }, [isEntryOpen]);
  const currentText = () => (draft.view === 'json' ? draft.text : toJsonText(value));

  /** What is typed in an open field is no part of the item yet, and would be lost. */
  function isStoppedByOpenEntry(): boolean {
    const isOpen = hasOpenEntry(draft);
    if (isOpen) notifyWarning(ENTRY_OPEN);
    return isOpen;
  }

  return {
    id,
    draft,
    isEdited,
    /** The last save was about the item as it is now. */
    isHandedOver: value !== undefined && value === handedOver,
    /** The text is no JSON, or not of the chosen kind. */
    isInvalid: problem !== undefined,
    errors,
    value,

    /** Takes a pasted row as the item, unless the user is just undoing that. */
    changeText(text: string, { isUndoing = false, isRedoing = false } = {}) {
      if (draft.view !== 'json') return;
      const isBack = isUndoing || isRedoing;
      const isDynamoJson = (isBack ? switchedTexts.get(text) : undefined) ?? draft.isDynamoJson;
      setDraft({ ...draft, isDynamoJson, text: isBack ? text : withoutList(text) }, true);
    },

    /** Takes a copied row as the item, and tells whether the text is one. */
    pasteItem(text: string): boolean {
      const pasted = parseEditorText(withoutList(text), false).value;
      if (!isJsonObject(pasted)) return false;
      if (isEdited && formItem !== pastedItem) {
        notifyWarning('What you pasted went nowhere: it would replace what you have typed into this item.');
        return true;
      }
      setDraft(formDraft(pasted), true);
      setPastedItem(pasted);
      return true;
    },

    chooseView(view: Draft['view']) {
      if (view === 'json') {
        if (!isStoppedByOpenEntry()) setDraft(textDraft(currentText()), isEdited);
      } else if (isJsonObject(value)) setDraft(formDraft(value), isEdited);
    },

    switchDynamoJson(isDynamoJson: boolean) {
      try {
        const text = isDynamoJson ? toDynamoJsonText(value) : toJsonText(value);
        if (draft.view === 'json') switchedTexts.set(draft.text, draft.isDynamoJson);
        switchedTexts.set(text, isDynamoJson);
        setDraft(textDraft(text, isDynamoJson), isEdited);
      } catch (error) {
        notifyError(`Could not convert to DynamoDB JSON. ${messageOf(error)}`);
      }
    },

    formatText() {
      if (draft.view !== 'json') return;
      setDraft({ ...draft, text: toJsonText(parseEditorText(draft.text, false).value) }, isEdited);
    },

    currentText,

    save() {
      if (isSaving || isStoppedByOpenEntry()) return;
      if (errors.length > 0 || !isJsonObject(value)) {
        notifyError(`Failed to save item. ${errors[0] ?? 'Please check your JSON.'}`, undefined, undefined, UNFIT);
        return;
      }
      if (onSave({ ...value }, originalItemOf(data)) !== false) setHandedOver(value);
    },
  };
}

function readDraft(draft: Draft, formItem: Item = {}): ParsedText {
  return draft.view === 'json' ? parseEditorText(draft.text, draft.isDynamoJson) : { value: formItem };
}

function hasOpenEntry(draft: Draft): boolean {
  return draft.view === 'form' && draft.store.getState().editMode !== undefined;
}

function originalItemOf(data: EditorItem): Item | undefined {
  const original = typeof data === 'string' ? parseEditorText(data, false).value : data;
  return isJsonObject(original) ? original : undefined;
}
