import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import type { ShellPage } from '../../types';
import type { DialogOptions } from './dialogOptions';
import { withExtension } from './savePath';

/** What the page's own prompt shows. */
interface Question {
  title: string;
  label: string;
  initial: string;
  button: string;
  hint: string;
}

/** Asks in the page for the path of a file to write, and once more when that would replace a file. */
export async function promptForNewFile(
  page: ShellPage,
  { title, buttonLabel, filters }: DialogOptions,
  start: { directory: string; name: string },
): Promise<string | undefined> {
  const question: Question = {
    title: title || 'Save file',
    label: 'File path',
    initial: join(start.directory, start.name),
    button: buttonLabel || 'Save',
    hint: 'Enter the full path of the file.',
  };
  const answer = await ask(page, question);
  let path = answer && withExtension(answer, filters);
  while (path && existsSync(path)) {
    const hint = 'This file exists. Replace it, or enter another name.';
    const next = await ask(page, { ...question, initial: path, button: 'Replace', hint });
    if (next === path) return path;
    path = next && withExtension(next, filters);
  }
  return path;
}

/** Asks in the page for the path of a directory. */
export function promptForDirectory(
  page: ShellPage,
  { title, buttonLabel }: DialogOptions,
): Promise<string | undefined> {
  return ask(page, {
    title: title || 'Choose directory',
    label: 'Directory on this machine',
    initial: '',
    button: buttonLabel || 'Use directory',
    hint: 'Enter the full path of the directory.',
  });
}

/** The full path that the user entered; nothing when there was none. */
async function ask(page: ShellPage, question: Question): Promise<string | undefined> {
  const answer = await page.executeJavaScript(`new Promise(resolve => {
    const detail = { ...${JSON.stringify(question)}, resolve };
    window.dispatchEvent(new CustomEvent('sorvanta:file-prompt', { detail }));
  })`);
  // Users write "~" for their home directory, as in a terminal.
  return typeof answer === 'string' && answer ? resolve(homedir(), answer.replace(/^~(?=$|[/\\])/, '.')) : undefined;
}
