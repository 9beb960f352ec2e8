/*
 * Gets a path from the user for a page, by a dialog of the system where one can be shown and
 * otherwise by a prompt in the page; an existing file is picked in the browser's own dialog. Both
 * public methods first read the page's request into options, then make the choice inside a guard
 * that marks the page as busy and ends the dialog when the page is destroyed. A cancelled, aborted
 * or refused dialog gives no path, and the caller sees each of them as canceled. The directory of
 * the last save is shared by the pages of one instance.
 */
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname } from 'node:path';
import type { OpenDialogResult, SaveDialogResult } from '../../../../shared/protocol/dialogs';
import type { ShellPage } from '../../types';
import { chooseFile } from './chooseFile';
import { type DialogOptions, readDialogOptions } from './dialogOptions';
import { promptForDirectory, promptForNewFile } from './promptForPath';
import { type DialogSystem, runDialog } from './runDialog';
import { proposeStart, withExtension } from './savePath';

/** Lets the users of pages choose files and directories. A page has one dialog at a time. */
export class FileDialogs {
  /**
   * Held weakly, so an entry here does not keep a page in memory.
   */
  readonly #busyPages = new WeakSet<ShellPage>();
  /** Where the user saved last. */
  #directory: string;

  /** SORVANTA_SAVE_DIRECTORY is for a program whose home directory is not the user's. */
  constructor(private readonly system: DialogSystem) {
    // With "||" an empty variable also falls back to the home directory.
    this.#directory = system.environment.SORVANTA_SAVE_DIRECTORY || homedir();
  }

  /** Also asks before a file is replaced. Whoever gets the path may write there. */
  async showSaveDialog(page: ShellPage, request: unknown): Promise<SaveDialogResult> {
    const options = readDialogOptions(request);
    const filePath = await this.#whileOpen(page, signal => this.#chooseNewFile(page, options, signal));
    if (!filePath) return { canceled: true };
    // Only a save that gave a path gets here, so a cancelled one leaves the next start as it was.
    this.#directory = dirname(filePath);
    return { canceled: false, filePath };
  }

  async showOpenDialog(page: ShellPage, request: unknown): Promise<OpenDialogResult> {
    const options = readDialogOptions(request);
    const path = await this.#whileOpen(page, signal =>
      options.isDirectory
        ? this.#chooseDirectory(page, options, signal)
        : chooseFile(
            page,
            options.filters.flatMap(filter => filter.extensions),
          ),
    );
    return { canceled: !path, filePaths: path ? [path] : [] };
  }

  async #chooseNewFile(page: ShellPage, options: DialogOptions, signal: AbortSignal): Promise<string | undefined> {
    const { title, filters } = options;
    // A mere name starts in the last directory: "a/b" with a json filter is proposed there as
    // "a-b.json".
    let start = proposeStart(options, this.#directory);
    while (!signal.aborted) {
      const answer = await runDialog(
        { kind: 'save', title: title || 'Save file', filters, ...start },
        this.system,
        signal,
      );
      if (answer.status === 'cancelled') return undefined;
      // The prompt completes the name and asks about replacing by itself, so its answer needs no
      // further check here.
      if (answer.status === 'unavailable') return promptForNewFile(page, options, start);
      // The dialog itself has asked about the path as it was typed.
      const path = withExtension(answer.output, filters);
      // With a json filter "orders" becomes "orders.json", which the dialog never asked about, so
      // an existing one needs a question of its own. A path that stayed the same is returned
      // without a second question.
      if (path === answer.output || !existsSync(path) || (await this.#confirmReplacing(path, signal))) return path;
      // After a no, the dialog opens again with the completed name. If the user keeps it, the path
      // stays unchanged and the dialog itself asks.
      start = { directory: dirname(path), name: basename(path) };
    }
    return undefined;
  }

  async #confirmReplacing(path: string, signal: AbortSignal): Promise<boolean> {
    const text = `"${basename(path)}" exists already. Replace it?`;
    const answer = await runDialog({ kind: 'question', text, buttonLabel: 'Replace' }, this.system, signal);
    // Anything but a clear yes keeps the file, even when no program could show the question.
    return answer.status === 'confirmed';
  }

  async #chooseDirectory(page: ShellPage, options: DialogOptions, signal: AbortSignal): Promise<string | undefined> {
    const start = { directory: options.defaultPath || homedir(), name: '' };
    const title = options.title || 'Choose directory';
    const answer = await runDialog({ kind: 'directory', title, filters: [], ...start }, this.system, signal);
    if (answer.status === 'unavailable') return promptForDirectory(page, options);
    return answer.status === 'confirmed' ? answer.output : undefined;
  }

  /** A window that closes takes its dialog with it. */
  async #whileOpen(
    page: ShellPage,
    choose: (signal: AbortSignal) => Promise<string | undefined>,
  ): Promise<string | undefined> {
    // The second request ends at once as canceled, and the dialog that is already open goes on.
    if (this.#busyPages.has(page)) return undefined;
    const life = new AbortController();
    const close = () => life.abort();
    // No await lies between the check above and this line, so two requests cannot both pass.
    this.#busyPages.add(page);
    page.once('destroyed', close);
    try {
      return await choose(life.signal);
    } finally {
      // Runs after a failure too: otherwise the page would stay busy for good and gather a
      // listener with each dialog.
      page.removeListener('destroyed', close);
      this.#busyPages.delete(page);
    }
  }
}
