import type { editor } from 'monaco-editor/editor';
import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { classNames } from '../classNames';
import { type PassedAttributes, present } from '../passedAttributes';
import { useEditorLibrary } from './loadEditorLibrary';
import { TextEditor } from './TextEditor';

export interface CodeEditorProps extends PassedAttributes {
  /** The text; the editor takes over every change of it and keeps its own text as long as this is nothing. */
  value?: string | null | undefined;
  /** Hears of the user's changes only. */
  onChange?: ((text: string, event: editor.IModelContentChangedEvent) => void) | undefined;
  /** Where the cursor stands at first, in characters from the start of the text. */
  cursorOffset?: number | undefined;
  /** Such as "json" or "javascript". */
  language?: string | undefined;
  height?: number | string | undefined;
  width?: number | string | undefined;
  className?: string | undefined;
  /** Options of the editor library, which win over all others. */
  options?: editor.IStandaloneEditorConstructionOptions | undefined;
  /** Follows changes of the size; true unless given. */
  automaticLayout?: boolean | undefined;
  /** Has no effect: every editor follows the theme of the page. */
  theme?: string | undefined;
  /** Cmd+Enter or Ctrl+Enter. */
  onExecute?: (() => void) | undefined;
  isExecuteDisabled?: boolean | undefined;
}

const baseOptions: editor.IStandaloneEditorConstructionOptions = {
  minimap: { enabled: false },
  fontFamily: "'IBM Plex Mono', ui-monospace, monospace",
  fontSize: 12.5,
  lineHeight: 19,
  // A text that fits needs no scroll bar.
  scrollBeyondLastLine: false,
  overviewRulerBorder: false,
  hideCursorInOverviewRuler: true,
  // Dimmed, the number of an empty last line cannot be read.
  renderFinalNewline: 'on',
  // Lists of suggestions may reach over the edge of a low editor.
  fixedOverflowWidgets: true,
};

/** All that the library knows to propose for JSON is "$schema", which Enter would write. */
const jsonOptions = { quickSuggestions: false, suggestOnTriggerCharacters: false } as const;

/** Edits and shows code and JSON. */
export function CodeEditor({
  value,
  onChange,
  cursorOffset = 0,
  language = 'plaintext',
  height = '100%',
  width = '100%',
  className,
  options,
  automaticLayout = true,
  theme: _theme,
  onExecute,
  isExecuteDisabled = false,
  'aria-label': label,
  ...rest
}: CodeEditorProps) {
  const library = useEditorLibrary();
  const containerRef = useRef<HTMLDivElement>(null);
  const editorRef = useRef<TextEditor>(null);
  const { theme: _ignored, ...ownOptions } = options ?? {};
  const allOptions = {
    ...baseOptions,
    ...(language === 'json' && jsonOptions),
    ...present({ ariaLabel: label }),
    automaticLayout,
    ...ownOptions,
  };

  const report = useEffectEvent((text: string, event: editor.IModelContentChangedEvent) => onChange?.(text, event));
  const execute = useEffectEvent(() => {
    if (!isExecuteDisabled) onExecute?.();
  });
  const initialOptions = useEffectEvent(() => ({ ...allOptions, language, value: value ?? '', cursorOffset }));

  useLayoutEffect(() => {
    if (!library || !containerRef.current) return;
    const created = new TextEditor(library, containerRef.current, initialOptions(), {
      onChange: (text, event) => report(text, event),
      onExecute: () => execute(),
    });
    editorRef.current = created;
    return () => created.dispose();
  }, [library]);
  useLayoutEffect(() => editorRef.current?.setLanguage(language), [language]);
  useLayoutEffect(() => {
    editorRef.current?.setOptions(allOptions);
    if (typeof value === 'string') editorRef.current?.setText(value);
  });

  return (
    <div
      {...present(rest)}
      ref={containerRef}
      style={{ height, width }}
      // With the second class the editor's menu, which opens in here, gets the colours of the editor's theme.
      className={classNames('code-editor monaco-component bg-ground dark:bg-[#1d1f21]', className)}
    />
  );
}
