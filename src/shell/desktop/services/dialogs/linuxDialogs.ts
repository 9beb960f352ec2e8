/*
 * Turns a dialog request into the arguments of zenity or kdialog. Each argument reaches the
 * program as it is, because runDialog starts it without a shell, so texts need no quoting. For
 * both programs exit code 1 means cancelled; after another failure runDialog tries the next
 * program, unless the dialog was aborted.
 */
import { patterns } from './dialogOptions';
import type { DialogProgram, DialogRequest, PathRequest } from './dialogPrograms';

export function zenity(request: DialogRequest): DialogProgram {
  return { name: 'zenity', arguments: zenityArguments(request), cancelCode: 1 };
}

export function kdialog(request: DialogRequest): DialogProgram {
  return { name: 'kdialog', arguments: kdialogArguments(request), cancelCode: 1 };
}

function zenityArguments(request: DialogRequest): string[] {
  switch (request.kind) {
    case 'save':
    case 'directory':
      // In a zenity filter "|" parts the name from the patterns, so names lose theirs: JSON gives
      // "JSON | *.json".
      return [
        '--file-selection',
        ...(request.kind === 'save' ? ['--save', '--confirm-overwrite'] : ['--directory']),
        `--title=${request.title}`,
        `--filename=${startOf(request)}`,
        ...request.filters.map(
          ({ name, extensions }) => `--file-filter=${name.replaceAll('|', '')} | ${patterns(extensions).join(' ')}`,
        ),
      ];
    case 'question':
      // Without "--no-markup" a "<" or "&" in a file name would be read as markup. Cancel is the
      // default, so a hasty Enter replaces nothing.
      return [
        '--question',
        '--no-markup',
        '--default-cancel',
        `--text=${request.text}`,
        `--ok-label=${request.buttonLabel}`,
        '--cancel-label=Cancel',
      ];
    case 'error':
      return ['--error', '--no-markup', `--title=${request.title}`, `--text=${request.text}`];
  }
}

function kdialogArguments(request: DialogRequest): string[] {
  switch (request.kind) {
    case 'save': {
      const names = request.filters.map(({ name }) => name).join(', ');
      const allPatterns = request.filters.flatMap(({ extensions }) => patterns(extensions)).join(' ');
      // All filters become one, such as "JSON, CSV (*.json *.csv)". Without patterns this is an
      // empty string, which spreads into no argument at all.
      const filter = allPatterns && [`${names} (${allPatterns})`];
      return [`--title=${request.title}`, '--getsavefilename', startOf(request), ...filter];
    }
    case 'directory':
      return [`--title=${request.title}`, '--getexistingdirectory', startOf(request)];
    case 'question':
      return ['--warningcontinuecancel', request.text, `--continue-label=${request.buttonLabel}`];
    case 'error':
      return [`--title=${request.title}`, '--error', request.text];
  }
}

function startOf({ directory, name }: PathRequest): string {
  // An empty name leaves the slash at the end, as in "/home/me/", which means the directory
  // itself.
  return `${directory}/${name}`;
}
