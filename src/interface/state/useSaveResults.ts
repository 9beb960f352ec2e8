/*
 * Saves items or text to a file by sending a request over the message channel and reporting the
 * answer. Methods that ask the user go through `save`, which gets a path from the dialog, builds
 * the contents for it and passes both to `writeFile`; `sendSaveResultsRequest` brings its own path
 * and skips the dialog. `writeFile` gives each request an id of its own and turns the result with
 * that id into a success or error notification. Saves share nothing but the channel, so several
 * can be under way at once.
 */
import { useMemo } from 'react';
import { shownPath } from '../../shared/protocol/browserMode';
import type { FileFilter, SaveDialogOptions } from '../../shared/protocol/dialogs';
import type { ExportFormat } from '../../shared/protocol/tables';
import { countOf } from '../../shared/text/countOf';
import type { LosslessValue } from '../../shared/values';
import { type ChannelSender, type ChannelSource, platform } from '../platform';
import { listenIpc } from '../utils/listenIpc';
import { newRequestId } from '../utils/newRequestId';
import { notifyError, notifyInfo, notifySuccess } from './Notifications';

/**
 * The little that a save needs of its items: the length, to refuse an empty CSV, and iteration, to
 * copy them. Anything with these two will do, not just an array.
 */
type Items = Pick<readonly LosslessValue[], 'length' | typeof Symbol.iterator>;
/**
 * Items travel as values together with the format wanted, while text is already in its final form.
 * The key `items` tells the two apart.
 */
type Contents = { items: LosslessValue[]; format: ExportFormat } | { contents: string };
type Messages = ChannelSender & ChannelSource;

interface Save {
  fileName: string;
  contents: Contents;
  note?: string | undefined;
}

/** All but the last ask the user for the file. Each save ends with one notification, which also gives the `note`. */
export interface SaveResults {
  saveAsJSON(items: Items, note?: string): Promise<void>;
  saveAsCSV(items: Items | undefined, note?: string): Promise<void>;
  /** The ending of the chosen file decides. */
  saveAsCSVorJSON(items: Items | undefined, note?: string): Promise<void>;
  /** Any value, as indented JSON. */
  saveAsJSONDocument(value: unknown): Promise<void>;
  saveAsJS(text: string): Promise<void>;
  saveText(text: string, suggestedPath?: string): Promise<void>;
  sendSaveResultsRequest(path: string, text: string): void;
}

const JSON_FILES: FileFilter = { name: 'JSON', extensions: ['json'] };
const CSV_FILES: FileFilter = { name: 'CSV', extensions: ['csv'] };
const JS_FILES: FileFilter = { name: 'JS', extensions: ['js'] };

/** Saves items and texts to files that the user chooses. */
export function useSaveResults(messages: Messages): SaveResults {
  // The same object comes back for as long as `messages` is the same, so callers can name it in
  // dependency lists.
  return useMemo(() => savesThrough(messages), [messages]);
}

function savesThrough(messages: Messages): SaveResults {
  async function save(
    dialog: SaveDialogOptions,
    contentsFor: (path: string) => Contents | undefined,
    note?: string,
  ): Promise<void> {
    const path = await chooseFile(dialog);
    // Called only once there is a path, since the format may depend on it, and a cancelled dialog
    // then costs no copy of the items. Nothing is told here when either is missing: `chooseFile`
    // or `contentsFor` has done so already.
    const contents = path && contentsFor(path);
    if (contents) writeFile(messages, { fileName: path, contents, note });
  }

  return {
    saveAsJSON: (items, note) =>
      save({ title: 'Save as JSON', filters: [JSON_FILES] }, () => ({ items: [...items], format: 'json' }), note),
    saveAsCSV: async (items, note) => {
      // Stops before the dialog opens. `saveAsCSVorJSON`, by contrast, takes a missing list as an
      // empty one and goes on.
      if (!items?.length) return notifyInfo('Please select records first');
      return save({ title: 'Save as CSV', filters: [CSV_FILES] }, () => ({ items: [...items], format: 'csv' }), note);
    },
    saveAsCSVorJSON: (items = [], note) =>
      save(
        { title: 'results.csv', filters: [CSV_FILES, JSON_FILES] },
        path => {
          const format = formatOf(path);
          // With `results.txt` there is no format, so `save` gets undefined and writes nothing;
          // this is then the one notification of that save.
          if (!format) notifyError('Export path must end in .json or .csv', 'Export failed');
          return format && { items: [...items], format };
        },
        note,
      ),
    saveAsJSONDocument: value =>
      save({ title: 'Save as JSON', filters: [JSON_FILES] }, () => ({
        contents: `${JSON.stringify(value, null, 2)}\n`,
      })),
    saveAsJS: text => save({ title: 'Save as JS', filters: [JS_FILES] }, () => ({ contents: text })),
    saveText: (text, defaultPath) =>
      save({ title: 'Save code', ...(defaultPath && { defaultPath }) }, () => ({ contents: text })),
    sendSaveResultsRequest: (path, text) =>
      path ? writeFile(messages, { fileName: path, contents: { contents: text } }) : notifyAborted(),
  };
}

/** Tells how the save ends, whatever becomes of the screen that asked for it. */
function writeFile(messages: Messages, { fileName, contents, note }: Save): void {
  const requestId = newRequestId('save');
  const success = successText(fileName, contents, note);
  // Listening starts before the request is sent, so that no answer can come too early to be heard.
  const stopListening = listenIpc(messages, 'SAVE_RESULTS_RESULT', (_event, result) => {
    // Each waiting save hears the results of the others too. It must pass them over and go on
    // listening until its own arrives.
    if (result.requestId !== requestId) return;
    stopListening();
    if (result.error) notifyError(result.error, 'Export failed');
    else notifySuccess(success);
  });
  // Spreading puts either `items` and `format` or `contents` beside the id and the file name.
  messages.send('SAVE_RESULTS_REQUEST', { requestId, fileName, ...contents });
}

async function chooseFile(dialog: SaveDialogOptions): Promise<string | undefined> {
  try {
    // The dialog adds the extension.
    const { canceled, filePath } = await platform.dialog.showSaveDialog({
      defaultPath: 'results',
      ...dialog,
      buttonLabel: 'Save',
    });
    // A dialog that was not cancelled but gives no path counts as aborted too.
    if (!canceled && filePath) return filePath;
    notifyAborted();
  } catch (error) {
    notifyError(error, 'Export failed');
  }
  return undefined;
}

function notifyAborted(): void {
  notifyInfo('Export aborted');
}

function formatOf(path: string): ExportFormat | undefined {
  // Only the very end counts, in either case: `Orders.CSV` gives `csv`, while `orders.csv.bak`
  // gives undefined.
  const ending = /\.(json|csv)$/i.exec(path)?.[1]?.toLowerCase();
  return ending === 'json' || ending === 'csv' ? ending : undefined;
}

function successText(path: string, contents: Contents, note = ''): string {
  // Zero items are still a count, hence the comparison with undefined below instead of a test for
  // a falsy value. Without a note, `trimEnd` removes the space after the full stop.
  const count = 'items' in contents ? contents.items.length : undefined;
  const what = count === undefined ? 'Saved' : `Saved ${countOf(count, 'item')}`;
  return `${what} to ${shownPath(path)}. ${note}`.trimEnd();
}
