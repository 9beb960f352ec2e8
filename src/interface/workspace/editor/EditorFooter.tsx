/*
 * Draws the bottom row of the item editor: messages at the start, then the buttons that format,
 * copy and save. The state and the actions come from the editor object, while the progress and the
 * error of saving come from the caller. Formatting is offered in the JSON view alone.
 */
import CircleAlert from 'lucide-react/icons/circle-alert';
import Copy from 'lucide-react/icons/copy';
import Save from 'lucide-react/icons/save';
import { copyText } from '../../state/copyText';
import { Button, ModalFooter, renderIcon } from '../../ui';
import { focusItemText } from './focusItemText';
import type { ItemEditorState } from './useItemEditor';

interface EditorFooterProps {
  editor: ItemEditorState;
  /** What the button that saves is called. */
  saveText: string;
  isSaving: boolean;
  /** What went wrong with the last save. */
  saveError: string | undefined;
}

export function EditorFooter({ editor, saveText, isSaving, saveError }: EditorFooterProps) {
  const { draft, isInvalid, errors, currentText, formatText, save } = editor;
  // An absent saveError is filtered out, so the text is empty when nothing is wrong and no alert
  // is drawn. Only errors of the item disable the save button; after a failed save it can be
  // pressed again.
  const messages = [...errors, saveError].filter(Boolean).join(' ');
  return (
    <ModalFooter start={messages && <EditorMessages text={messages} />}>
      {draft.view === 'json' && (
        <Button
          variant="ghost"
          isDisabled={isInvalid}
          onClick={({ currentTarget }) => {
            formatText();
            focusItemText(currentTarget);
          }}
        >
          Format JSON
        </Button>
      )}
      <Button
        icon={Copy}
        aria-label="Copy item to clipboard"
        title="Copy item to clipboard"
        onClick={() => copyText(currentText())}
      >
        Copy
      </Button>
      <Button
        variant="accent"
        otherTexts={[saveText]}
        icon={Save}
        aria-label={isSaving ? undefined : sentenceCase(saveText)}
        isDisabled={errors.length > 0 || isSaving}
        onClick={save}
      >
        {isSaving ? 'Saving…' : saveText}
      </Button>
    </ModalFooter>
  );
}

/** "Save New Item" as "Save new item". */
function sentenceCase(text: string): string {
  // Everything after the first character is lowered, so a name or an abbreviation in the text
  // would lose its capitals too.
  return text.slice(0, 1) + text.slice(1).toLowerCase();
}

function EditorMessages({ text }: { text: string }) {
  return (
    <div role="alert" title={text} className="flex items-center gap-2 text-bad">
      {renderIcon(CircleAlert, 'size-4')}
      <span className="line-clamp-2">{text}</span>
    </div>
  );
}
