/*
 * Takes the text of a picked file to a model on screen and tells the user about it in toasts. A
 * file with one table is imported at once; with several, a toast asks for the table and the import
 * runs only on a click. Broken JSON and files without a usable model are reported by two separate
 * handlers, and in both cases the state is not set.
 */
import { countOf } from '../../../../shared/text/countOf';
import { isRecord } from '../../../../shared/values/isRecord';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import { Button, dismissToast, showToast } from '../../../ui';
import type { DesignerModel } from '../../model';
import { templateTables } from './cloudFormation';
import { importDataModel, type ModelImportResult } from './importDataModel';
import { reportEarlierModel } from './importModelState';
import { filledTextAt, recordsAt } from './looseValues';

export interface ModelImportOptions {
  /** Shows and stores the new model. */
  setState: (model: DesignerModel) => void;
}

const CHOICE_MS = 30_000;
const WARNING_MS = 8_000;
const SHOWN_WARNINGS = 5;

/** Imports the text of a file that the user picked, and says how it went. The model on screen outlives a failure. */
export function importModelFileText(text: string, options: ModelImportOptions): void {
  try {
    const file: unknown = JSON.parse(text);
    const tables = tableNamesOf(file);
    // The parsed file is kept for the click, so the text is not read again.
    if (tables.length > 1) askForTable(tables, name => importDesignerModel(file, options, name));
    else importDesignerModel(file, options);
  } catch (error) {
    // A failing import does not end up here, since importDesignerModel catches its own errors;
    // this message is for text that does not parse.
    console.warn('Could not read a model file', error);
    notifyError('Could not import the model: the file is not valid JSON.');
  }
}

/** Nothing is imported when the user lets the question pass. */
function askForTable(tables: readonly string[], onChoose: (tableName: string) => void): void {
  const choice = showToast(
    <>
      This model describes {tables.length} tables. Which one do you want to open?
      <span className="mt-2 flex flex-wrap gap-1.5">
        {tables.map(name => (
          <Button
            key={name}
            size="xs"
            onClick={() => {
              // The question is dismissed before the import starts, so that a second click cannot
              // import another table. The handler may use choice because it runs only after
              // showToast has returned.
              dismissToast(choice);
              onChoose(name);
            }}
          >
            {name}
          </Button>
        ))}
      </span>
    </>,
    { duration: CHOICE_MS },
  );
}

function tableNamesOf(file: unknown): string[] {
  if (!isRecord(file)) return [];
  const declared = templateTables(file).map(({ name }) => name);
  // Tables of a template come first; only without them are the names read from DataModel. Tables
  // without a name cannot be offered.
  const names =
    declared.length > 0
      ? declared
      : recordsAt(file, 'DataModel').flatMap(table => filledTextAt(table, 'TableName') ?? []);
  // Equal names would give buttons that cannot be told apart, so two tables of one name raise no
  // question.
  return [...new Set(names)];
}

function importDesignerModel(file: unknown, { setState }: ModelImportOptions, tableName?: string): void {
  try {
    const result = importDataModel(file, tableName);
    // Runs only once the import has succeeded, so an error before it leaves the model on screen as
    // it was.
    setState(result.state);
    report(result);
  } catch (error) {
    console.error('Could not import a model', error);
    notifyError(`Could not import the model: ${(error instanceof Error && error.message) || 'invalid file'}`);
  }
}

function report(result: ModelImportResult): void {
  const { state, accessPatterns, warnings } = result;
  const patterns = accessPatterns > 0 ? ` with ${countOf(accessPatterns, 'access pattern')}` : '';
  notifySuccess(`Imported "${state.modelName}"${patterns}.`);
  reportEarlierModel(result);
  for (const warning of warnings.slice(0, SHOWN_WARNINGS)) showWarning(warning);
  // With 7 warnings, 5 are shown, a sixth toast speaks of "2 more", and all 7 go to the console.
  // With exactly 5 nothing is logged.
  if (warnings.length <= SHOWN_WARNINGS) return;
  showWarning(`${warnings.length - SHOWN_WARNINGS} more import notes were logged to the console.`);
  for (const warning of warnings) console.warn(`Model import: ${warning}`);
}

function showWarning(text: string): void {
  showToast(text, { kind: 'warning', duration: WARNING_MS });
}
