import { basename, dirname, isAbsolute } from 'node:path';
import type { FileFilter } from '../../../../shared/protocol/dialogs';
import type { DialogOptions } from './dialogOptions';

/** Where a save dialog starts: at a full path itself, with a mere name in this directory. */
export function proposeStart(
  { defaultPath, filters }: Pick<DialogOptions, 'defaultPath' | 'filters'>,
  directory: string,
): { directory: string; name: string } {
  const path = defaultPath && withExtension(defaultPath, filters);
  if (isAbsolute(path)) return { directory: dirname(path), name: basename(path) };
  // Other systems refuse more characters than this one.
  return { directory, name: path.replace(/[/\\:*?"<>|]/g, '-') };
}

/** Gives a path an extension that the filters allow, unless the user typed one. */
export function withExtension(path: string, filters: readonly FileFilter[]): string {
  const extensions = filters.flatMap(filter => filter.extensions);
  const name = basename(path).toLowerCase();
  const isComplete = extensions.some(extension => extension === '*' || name.endsWith(`.${extension.toLowerCase()}`));
  return isComplete || !extensions[0] ? path : `${path}.${extensions[0]}`;
}
