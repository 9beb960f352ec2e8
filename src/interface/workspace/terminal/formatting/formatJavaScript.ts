/*
 * Formats one JavaScript text with the TypeScript language service, which is given a single file
 * that exists in memory only. Syntax is checked first, and the edits are then applied to the text.
 */
import { typescript } from 'monaco-editor/languages/features/typescript/lib/typescriptServices';

const FILE = 'script.js';
const INDENT = 2;

/** Nothing when the text cannot be parsed. */
export function formatJavaScript(text: string): string | undefined {
  const { createLanguageService, getDefaultFormatCodeSettings, ScriptSnapshot, SemicolonPreference } = typescript;
  const service = createLanguageService({
    // Without `allowJs` the service would not take a `.js` file, and `noLib` spares it the library
    // declarations, which this host cannot supply.
    getCompilationSettings: () => ({ allowJs: true, noLib: true }),
    getScriptFileNames: () => [FILE],
    // A fixed version is enough, as the service is made anew for each call and its text never
    // changes.
    getScriptVersion: () => '1',
    getScriptSnapshot: name => (name === FILE ? ScriptSnapshot.fromString(text) : undefined),
    getCurrentDirectory: () => '',
    getDefaultLibFileName: () => '',
    fileExists: name => name === FILE,
    readFile: () => undefined,
  });
  if (service.getSyntacticDiagnostics(FILE).length > 0) return undefined;
  const edits = service.getFormattingEditsForDocument(FILE, {
    ...getDefaultFormatCodeSettings('\n'),
    indentSize: INDENT,
    tabSize: INDENT,
    semicolons: SemicolonPreference.Remove,
  });
  // From the end, so that the places of those before stay right.
  return edits
    .toReversed()
    .reduce(
      (formatted, { span, newText }) =>
        formatted.slice(0, span.start) + newText + formatted.slice(span.start + span.length),
      text,
    );
}
