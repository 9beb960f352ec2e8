import { type ClipboardEvent, useRef, useState } from 'react';
import { CodeEditor, DiscardQuestion, ModalBase } from '../../ui';
import { isInTopDialog } from '../../utils/isDialogOpen';
import { EditorFooter } from './EditorFooter';
import { EditorToolbar } from './EditorToolbar';
import { ItemTreeEditor } from './form/ItemTreeEditor';
import { type ItemEditorOptions, type ItemEditorState, useItemEditor } from './useItemEditor';
import { useSaveKeys } from './useSaveKeys';
import { useTypedText } from './useTypedText';

export interface ItemEditorProps extends ItemEditorOptions {
  /** Shown until the owner takes it back. */
  saveError?: string | undefined;
  onClose: () => void;
  /** Fills the page that it is on, instead of opening over it. */
  modalless?: boolean | undefined;
  isAddingNewItem?: boolean | undefined;
}

/** Edits one item as JSON or entry by entry, and hands it over once its keys are right. */
export function ItemEditor(props: ItemEditorProps) {
  const { isVisible, isSaving = false, saveError, onClose, modalless = false, isAddingNewItem = false } = props;
  const { isPartial = false } = props;
  const editor = useItemEditor(props);
  // A window of its own is closed as soon as its item is saved.
  const isLeaving = modalless && editor.isHandedOver && saveError === undefined;
  useTypedText(isVisible && editor.isEdited && !isLeaving);
  const saveText = modalless ? 'Save Item' : isAddingNewItem ? 'Save New Item' : 'Save Item Changes';
  const [isAsking, setAsking] = useState(false);
  const surface = useRef<HTMLDivElement>(null);
  useSaveKeys(() => isVisible && (modalless || isInTopDialog(surface.current)), editor.save);
  const footer = <EditorFooter editor={editor} saveText={saveText} isSaving={isSaving} saveError={saveError} />;

  if (modalless) {
    return (
      // The window is the dialog, whose buttons stay free of notices.
      <div role="dialog" aria-label="Edit Item" className="flex h-full flex-col">
        <EditorSurface editor={editor} isPartial={isPartial} />
        {footer}
      </div>
    );
  }
  return (
    <>
      <ModalBase
        isVisible={isVisible}
        onClose={() => (editor.isEdited ? setAsking(true) : onClose())}
        modalTitle={isAddingNewItem ? 'Add Item' : 'Edit Item'}
        className="h-[min(800px,88vh)] sm:w-[min(960px,94vw)]"
        noContentOverflow
        content={() => (
          <div ref={surface} className="flex min-h-0 flex-1 flex-col">
            <EditorSurface editor={editor} isPartial={isPartial} isAddingNewItem={isAddingNewItem} />
          </div>
        )}
        footer={() => footer}
      />
      <DiscardQuestion
        isVisible={isVisible && isAsking}
        onKeep={() => setAsking(false)}
        onDiscard={() => {
          setAsking(false);
          onClose();
        }}
      />
    </>
  );
}

interface EditorSurfaceProps {
  editor: ItemEditorState;
  isPartial: boolean;
  isAddingNewItem?: boolean;
}

function EditorSurface({ editor, isPartial, isAddingNewItem = false }: EditorSurfaceProps) {
  const { id, draft, changeText, pasteItem, save } = editor;
  /** What is pasted beside the fields of a new item is meant to be it. */
  function paste(event: ClipboardEvent): void {
    const isInField = event.target instanceof Element && event.target.matches('input, textarea');
    if (!isAddingNewItem || isInField) return;
    if (pasteItem(event.clipboardData.getData('text'))) event.preventDefault();
  }
  return (
    <>
      <EditorToolbar editor={editor} isPartial={isPartial} />
      {draft.view === 'form' ? (
        <div className="contents" onPaste={paste}>
          <ItemTreeEditor key={id} store={draft.store} />
        </div>
      ) : (
        <CodeEditor
          // The steps that can be undone end where this item began.
          key={id}
          aria-label="Item JSON"
          language="json"
          value={draft.text}
          onChange={changeText}
          onExecute={save}
          data-autofocus=""
          // Between the quotes of the first value that a new item lacks.
          cursorOffset={isAddingNewItem ? draft.text.indexOf('""') + 1 : 0}
          // The Tab key leads on. It would write blanks into the text of a key, where nobody sees them. A bracket that is
          // typed over the marked text takes its place.
          options={{ minimap: { enabled: true }, tabFocusMode: true, autoSurround: 'never' }}
          className="min-h-0 flex-1"
        />
      )}
    </>
  );
}
