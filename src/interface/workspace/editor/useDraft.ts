import { useMemo, useState, useSyncExternalStore } from 'react';
import type { Item } from '../../../shared/values';
import { type Draft, startDraft } from './draft';
import type { ItemFormState } from './form/itemFormStore';
import { toJsonText } from './text/editorText';

/** The item to edit; a text may be no item. */
export type EditorItem = string | Item | undefined;

/** What the user has made of an item so far. Begins anew when another item is given, or the same is opened again. */
export function useDraft(data: EditorItem, isVisible: boolean) {
  // Compared by its text: the owner may hand over the same item as a new object at any time.
  const source = useMemo(() => (typeof data === 'object' ? toJsonText(data) : data) || undefined, [data]);
  const [kept, setKept] = useState(() => begin(source, isVisible));
  let session = kept;
  if (source !== kept.source || isVisible !== kept.isVisible) {
    session = begin(source, isVisible, kept);
    setKept(session);
  }
  const { id, draft } = session;
  const form = useFormState(draft);
  const formItem = form?.data;

  return {
    /** Another one for every beginning. */
    id,
    draft,
    formItem,
    /** An entry that is open may hold a text already. */
    isEdited:
      isTextEdited(session) || (draft.view === 'form' && (formItem !== draft.item || form?.editMode !== undefined)),
    setDraft(draft: Draft, isEdited: boolean) {
      setKept(current => ({ ...current, draft, isEdited, ...(!isEdited && { unedited: draft }) }));
    },
  };
}

interface Session {
  source: string | undefined;
  isVisible: boolean;
  id: number;
  draft: Draft;
  isEdited: boolean;
  /** The draft before the user changed it. */
  unedited: Draft;
}

/** Whoever has taken back all that was typed has nothing to lose. */
function isTextEdited({ isEdited, draft, unedited }: Session): boolean {
  const isAsBefore = draft.view === 'json' && unedited.view === 'json' && draft.text === unedited.text;
  return isEdited && !isAsBefore;
}

function begin(source: string | undefined, isVisible: boolean, before?: Session): Session {
  // Nothing to edit leaves what is there.
  if (source === undefined && before) return { ...before, source, isVisible };
  const draft = startDraft(source ?? '', before?.draft.view ?? 'json');
  return { source, isVisible, id: (before?.id ?? 0) + 1, draft, isEdited: false, unedited: draft };
}

/** The form as it is now; nothing while the item is edited as text. */
function useFormState(draft: Draft): ItemFormState | undefined {
  const store = draft.view === 'form' ? draft.store : undefined;
  return useSyncExternalStore(store?.subscribe ?? subscribeToNothing, () => store?.getState());
}

const subscribeToNothing = () => () => {};
