import type { FileFilter } from '../../../../shared/protocol/dialogs';

/** What a page asks for. A text that it did not give is empty. */
export interface DialogOptions {
  title: string;
  buttonLabel: string;
  /** A proposed name, or a full path. */
  defaultPath: string;
  filters: FileFilter[];
  /** A directory is to be chosen, not a file. */
  isDirectory: boolean;
}

/** Takes from a page's request what makes sense, and leaves out the rest. */
export function readDialogOptions(request: unknown): DialogOptions {
  const { title, buttonLabel, defaultPath, filters, properties } = membersOf(request);
  return {
    title: readText(title),
    buttonLabel: readText(buttonLabel),
    defaultPath: readText(defaultPath),
    filters: readList(filters).flatMap(readFilter),
    isDirectory: readList(properties).includes('openDirectory'),
  };
}

/** The names that files with these extensions have. */
export function patterns(extensions: readonly string[]): string[] {
  return extensions.map(extension => (extension === '*' ? '*' : `*.${extension}`));
}

function readFilter(filter: unknown): FileFilter[] {
  const { name, extensions } = membersOf(filter);
  const known = readList(extensions).filter(extension => typeof extension === 'string' && /^(\w+|\*)$/.test(extension));
  return known.length > 0 ? [{ name: readText(name), extensions: known as string[] }] : [];
}

function membersOf(value: unknown): Record<string, unknown> {
  return { ...(typeof value === 'object' ? value : undefined) };
}

function readList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** A dialog shows one line, and no program takes a zero in an argument. */
function readText(value: unknown): string {
  return typeof value === 'string' ? value.replace(/\p{Cc}/gu, ' ') : '';
}
