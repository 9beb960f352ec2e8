import type { FileFilter } from '../../../../shared/protocol/dialogs';
import { kdialog, zenity } from './linuxDialogs';
import { osascript, powerShell } from './scriptedDialogs';

/** A dialog of the system. */
export type DialogRequest =
  | PathRequest
  | { kind: 'question'; text: string; buttonLabel: string }
  | { kind: 'error'; title: string; text: string };

/** Asks where to write a file, or for a directory. */
export interface PathRequest {
  kind: 'save' | 'directory';
  title: string;
  /** Where the dialog starts. */
  directory: string;
  name: string;
  filters: readonly FileFilter[];
}

/** A program that shows a dialog and writes the chosen path to its output. */
export interface DialogProgram {
  name: string;
  arguments: string[];
  environment?: Record<string, string>;
  /** The exit code that means that the user cancelled. */
  cancelCode: number;
}

/** The programs of the platform that can show this dialog, the best first. They need not be installed. */
export function dialogPrograms(
  request: DialogRequest,
  platform: NodeJS.Platform,
  environment: NodeJS.ProcessEnv,
): DialogProgram[] {
  if (platform === 'darwin') return [osascript(request)];
  if (platform === 'win32') return [powerShell(request)];
  const programs = [zenity(request), kdialog(request)];
  return /kde/i.test(environment.XDG_CURRENT_DESKTOP ?? '') ? programs.reverse() : programs;
}
