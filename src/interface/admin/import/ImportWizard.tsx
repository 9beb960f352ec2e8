/*
 * Leads one file from its analysis to the written rows in a single dialog. useFileImport holds the
 * state and gives start and cancel; useImportColumns turns the analysis and the user's choices
 * into column types and the conversion to send. What is drawn follows from the step: preview and
 * options while the import is ready, progress while it writes, and the end note and log
 * afterwards. Starting needs a usable analysis and all key columns, and closing before the end
 * cancels.
 */
import Upload from 'lucide-react/icons/upload';
import { useContext, useRef, useState } from 'react';
import type { DialogControl } from '../../state/dialogs';
import { keyAttributeNames, refetchTables, type TabRecord, TabsContext } from '../../state/tabs';
import { Button, Callout, ModalBase, ModalBody, ModalFooter } from '../../ui';
import { pageStorage } from '../../utils/pageStorage';
import { EndNote } from './EndNote';
import { ImportIssues } from './ImportIssues';
import { type ImportChoices, ImportOptions } from './ImportOptions';
import { ImportStatus } from './ImportStatus';
import { canImport, isBusy } from './importState';
import { ImportPreviewGrid } from './preview/ImportPreviewGrid';
import { textsAmongNumbers } from './textsAmongNumbers';
import { type ChosenFile, useFileImport } from './useFileImport';
import { useImportColumns } from './useImportColumns';

export interface ImportWizardProps extends DialogControl, ChosenFile {
  tab: Pick<TabRecord, 'schema' | 'attributesList'>;
}

/** What the user chose last, for the next file. */
let lastConcurrency = 100;

/** Imports a file into a table. Closing it ends whatever is running; what was written stays. */
export function ImportWizard({ tab, isVisible, onClose, ...file }: ImportWizardProps) {
  const tabs = useContext(TabsContext.storeContext);
  // The callback fetches the table again when the import has ended, so that its tab shows the
  // written rows.
  const { state, pace, start, cancel } = useFileImport(file, () => refetchTables(tabs, [file.tablePath]));
  const [choices, setChoices] = useState<ImportChoices>(() => ({
    mergingStrategy: 'Overwrite Conflicts',
    concurrency: lastConcurrency,
    keepEmptyStrings: false,
    skipEmptyValues: pageStorage.skipsEmptyValuesOnImport.read(),
  }));
  const status = useRef<HTMLDivElement>(null);
  const { step, analysis, error } = state;
  const { shown, types, setType, keepsTypes, conversion } = useImportColumns(analysis, choices);
  const isCsv = analysis?.extension === '.csv';
  // A finished import has no rows here, which takes the preview and the notes about it out of the
  // dialog and leaves room for the result.
  const rows = step === 'finished' ? [] : (analysis?.importableRecordsHead ?? []);
  // A column that is not shown has index -1 and so the type undefined. The two lines below rely on
  // that to pass over hidden columns.
  const typeOf = (name: string) => types[shown.indexOf(name)];
  const hasJsonTexts = analysis?.jsonColumns?.some(name => !['string', undefined].includes(typeOf(name)));
  const textsWithJson = analysis?.textColumnsWithJson.filter(name => typeOf(name) === 'string') ?? [];
  // Holds just the columns that the user can see and has left out. Empty columns hidden by
  // skipEmptyValues are not among them.
  const excluded = shown.filter((_name, index) => types[index] === 'exclude attribute');
  const others = tab.attributesList ?? [];
  // Catches keys that the user has left out. Rows that lack their key in the file are a matter of
  // the analysis: with no compatible row, canImport already says no.
  const lostKeys = keyAttributeNames(tab.schema).filter(name => excluded.includes(name));
  const isReady = canImport(state);
  const canStart = isReady && lostKeys.length === 0;
  // Narrower than isBusy, which also covers the analysis. An error during the writing is a
  // warning, since the import goes on; at other steps it is shown as a failed import.
  const isWriting = step === 'importing' || step === 'cancelling';

  function change(changes: Partial<ImportChoices>): void {
    // The new choices are there from the next render on. A start in the same event would still see
    // the old concurrency, say 100 after the field gave 500, which is why startImport reads
    // lastConcurrency.
    setChoices({ ...choices, ...changes });
    if (changes.concurrency !== undefined) lastConcurrency = changes.concurrency;
    // Compares with undefined because false is a choice too: unticking the box must be stored like
    // ticking it.
    if (changes.skipEmptyValues !== undefined) pageStorage.skipsEmptyValuesOnImport.write(changes.skipEmptyValues);
  }
  function startImport(): void {
    // Enter submits the dialog without the button, so the button being disabled is not enough to
    // hold back a start without keys or before the analysis is done.
    if (!canStart) return;
    // A second press of Enter must not meet the button that cancels.
    status.current?.focus();
    // The tick for empty cells can outlive its checkbox. With both choices true this gives false,
    // and it stands after the spread below so that it replaces the raw choice.
    const keepEmptyStrings = isCsv && choices.keepEmptyStrings && !choices.skipEmptyValues;
    // Enter leaves the number field and starts the import in one go.
    start({ ...choices, concurrency: lastConcurrency, keepEmptyStrings, conversion });
  }
  function close(): void {
    // Also cancels at the ready step, where nothing is written yet but the analysed file is still
    // held. After the end there is nothing to stop.
    if (step !== 'finished') cancel();
    onClose();
  }

  return (
    <ModalBase
      isVisible={isVisible}
      onClose={close}
      onSubmit={startImport}
      isBusy={isBusy(state)}
      allowCloseWhileBusy
      modalTitle="Import Wizard"
      className="sm:w-240"
      content={() => (
        <ModalBody>
          {rows.length > 0 && (
            <>
              <p>
                Showing first {rows.length} example records. Please adjust the types of each attribute as needed.
                {keepsTypes && ' Values keep the types that they have in the file where you change nothing.'}
                {keepsTypes &&
                  hasJsonTexts &&
                  ' A CSV file cannot say whether JSON in it is a text: choose "string" if so.'}
                {textsWithJson.length > 0 &&
                  ` The JSON among the texts of "${textsWithJson.join('" and "')}" stays text.`}
              </p>
              <ImportPreviewGrid
                rows={rows}
                columns={shown}
                types={types}
                isReadOnly={!isReady}
                onTypeChange={(index, type) => setType(shown[index]!, type)}
              />
            </>
          )}
          {error !== undefined && (
            <Callout
              tone={isWriting ? 'warning' : 'danger'}
              icon
              role="alert"
              title={isWriting ? undefined : 'Import failed'}
            >
              {error}
            </Callout>
          )}
          <ImportIssues {...state} />
          {isReady && analysis && lostKeys.length === 0 && (
            <ImportOptions
              choices={choices}
              onChange={change}
              analysis={analysis}
              missing={[...excluded, ...others.filter(name => !analysis.columns.includes(name))]}
            />
          )}
          {isReady &&
            textsAmongNumbers({ tablePath: file.tablePath, names: shown, types, rows }).map(text => (
              <Callout key={text} tone="warning" icon>
                {text}
              </Callout>
            ))}
          {isReady && lostKeys.length > 0 && (
            <Callout tone="danger" icon role="alert">
              {`No row can be imported without its key: "${lostKeys.join('" and "')}".`}
            </Callout>
          )}
          <EndNote state={state} keyName={tab.schema?.KeySchema[0]?.AttributeName} />
          <ImportStatus ref={status} state={state} pace={pace} />
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          {isWriting ? (
            <Button isDisabled={step === 'cancelling'} onClick={cancel}>
              {step === 'cancelling' ? 'Cancelling...' : 'Cancel import'}
            </Button>
          ) : (
            <Button onClick={close}>Close</Button>
          )}
          {(isReady || isBusy(state)) && (
            <Button variant="accent" icon={Upload} isLoading={isWriting} isDisabled={!canStart} onClick={startImport}>
              Import records
            </Button>
          )}
        </ModalFooter>
      )}
    />
  );
}
