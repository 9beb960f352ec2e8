import type { editor } from 'monaco-editor/editor';
import type { EditorLibrary } from './loadEditorLibrary';

const untypedInputs = ['checkbox', 'radio', 'button', 'submit', 'range', 'file'];

/** Lets the editors' own Paste command read the clipboard through the program, since the page may not. */
export function installEditorClipboardPaste(
  library: EditorLibrary,
  readClipboardText: () => Promise<string | undefined>,
): void {
  library.editor.addCommand({
    id: 'editor.action.clipboardPasteAction',
    async run() {
      const target = document.activeElement;
      try {
        pasteIntoFocusedEditor(library.editor.getEditors(), (await readClipboardText()) ?? '', target);
      } catch (error) {
        console.warn('Could not read the clipboard', error);
      }
    },
  });
}

/** Pastes into the editor that is being typed in, else into the text field `target`; false when there is neither. */
export function pasteIntoFocusedEditor(
  editors: Iterable<Pick<editor.ICodeEditor, 'hasTextFocus' | 'trigger'>>,
  text: string,
  target: Element | null = document.activeElement,
): boolean {
  if (text === '') return false;
  const focused = [...editors].find(candidate => candidate.hasTextFocus());
  if (focused) {
    focused.trigger('keyboard', 'paste', { text, pasteOnNewLine: false, multicursorText: null, mode: null });
    return true;
  }
  const isTextField =
    target instanceof HTMLTextAreaElement ||
    (target instanceof HTMLInputElement && !untypedInputs.includes(target.type));
  // The only way in that the field can undo and that its owner hears of.
  return isTextField && document.execCommand('insertText', false, text);
}
