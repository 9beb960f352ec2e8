/** The part of the TypeScript compiler in the code editor that the formatter uses. It comes without types. */
declare module 'monaco-editor/languages/features/typescript/lib/typescriptServices' {
  interface ScriptSnapshot {
    getLength(): number;
  }
  // The service reads files only through these methods, so a host can answer from memory.
  interface LanguageServiceHost {
    getCompilationSettings(): { allowJs: boolean; noLib: boolean };
    getScriptFileNames(): string[];
    getScriptVersion(name: string): string;
    /**
     * Undefined stands for a file that the host does not have.
     */
    getScriptSnapshot(name: string): ScriptSnapshot | undefined;
    getCurrentDirectory(): string;
    getDefaultLibFileName(): string;
    fileExists(name: string): boolean;
    readFile(name: string): string | undefined;
  }
  // All optional, so a caller can spread the defaults and override single settings.
  interface FormatCodeSettings {
    indentSize?: number;
    tabSize?: number;
    semicolons?: string;
  }
  // `start` and `length` refer to the text before any edit. Replacing 3 characters by 1 moves
  // everything behind them by 2, so edits applied from the front would miss their places.
  interface TextChange {
    span: { start: number; length: number };
    newText: string;
  }
  interface LanguageService {
    /**
     * An empty list means that the text could be parsed.
     */
    getSyntacticDiagnostics(name: string): object[];
    getFormattingEditsForDocument(name: string, settings: FormatCodeSettings): TextChange[];
  }
  export const typescript: {
    createLanguageService(host: LanguageServiceHost): LanguageService;
    getDefaultFormatCodeSettings(newLine: string): FormatCodeSettings;
    ScriptSnapshot: { fromString(text: string): ScriptSnapshot };
    SemicolonPreference: { Remove: string };
  };
}
