import type { editor, IKeyboardEvent } from 'monaco-editor/editor';
import { isDarkTheme } from '../../utils/theme';
import { DARK_THEME, darkTheme, LIGHT_THEME, lightTheme } from './editorTheme';
import type { EditorLibrary } from './loadEditorLibrary';
import { offsetAfterFormat } from './offsetAfterFormat';

export interface TextEditorEvents {
  /** After every change that the user made. */
  onChange(text: string, event: editor.IModelContentChangedEvent): void;
  /** Cmd+Enter or Ctrl+Enter, once for each press. */
  onExecute(): void;
}

/** One code editor on the page. */
export class TextEditor {
  readonly #library: EditorLibrary;
  readonly #editor: editor.IStandaloneCodeEditor;
  readonly #themeWatch: MutationObserver;
  /** What the owner knows: the text it set last, or the one that the user has made of it since. */
  #text: string;
  #isApplying = false;

  constructor(
    library: EditorLibrary,
    container: HTMLElement,
    { cursorOffset, ...options }: editor.IStandaloneEditorConstructionOptions & { value: string; cursorOffset: number },
    events: TextEditorEvents,
  ) {
    this.#library = library;
    this.#text = options.value;
    library.editor.defineTheme(DARK_THEME, darkTheme);
    library.editor.defineTheme(LIGHT_THEME, lightTheme);
    this.#editor = library.editor.create(container, {
      ...options,
      theme: isPageDark() || isDarkTheme() ? DARK_THEME : LIGHT_THEME,
      // Otherwise it asks to remove them, from texts that the user has never touched.
      unusualLineTerminators: 'off',
    });
    const start = this.#editor.getModel()?.getPositionAt(cursorOffset);
    if (start) this.#editor.setPosition(start);
    this.#editor.onDidChangeModelContent(event => {
      this.#text = this.#editor.getValue();
      if (!this.#isApplying) events.onChange(this.#text, event);
    });
    this.#editor.onKeyDown(event => this.#handleKey(event, events));
    this.#themeWatch = new MutationObserver(() => library.editor.setTheme(isPageDark() ? DARK_THEME : LIGHT_THEME));
    this.#themeWatch.observe(document.body, { attributeFilter: ['class'] });
  }

  /** Replaces the text in a single step that can be undone, and leaves the cursor where it is. */
  setText(text: string): void {
    const model = this.#editor.getModel();
    if (text === this.#text || !model) return;
    const position = this.#editor.getPosition() ?? { lineNumber: 1, column: 1 };
    const offset = offsetAfterFormat(model.getValue(), model.getOffsetAt(position), text);
    this.#isApplying = true;
    try {
      model.pushStackElement();
      model.pushEditOperations([], [{ range: model.getFullModelRange(), text }], () => null);
      model.pushStackElement();
    } finally {
      this.#isApplying = false;
    }
    this.#text = text;
    this.#editor.setPosition(offset === undefined ? model.validatePosition(position) : model.getPositionAt(offset));
  }

  setLanguage(language: string): void {
    const model = this.#editor.getModel();
    if (model) this.#library.editor.setModelLanguage(model, language);
  }

  setOptions(options: editor.IEditorOptions): void {
    this.#editor.updateOptions(options);
  }

  dispose(): void {
    this.#themeWatch.disconnect();
    this.#editor.dispose();
  }

  #handleKey(event: IKeyboardEvent, events: TextEditorEvents): void {
    const isExecute = event.keyCode === this.#library.KeyCode.Enter && (event.metaKey || event.ctrlKey);
    if (!isExecute || event.altKey || event.shiftKey) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.browserEvent.repeat) events.onExecute();
  }
}

function isPageDark(): boolean {
  return document.body.classList.contains('darkmode--activated');
}
