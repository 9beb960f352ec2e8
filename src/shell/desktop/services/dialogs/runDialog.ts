import { execFile } from 'node:child_process';
import { type DialogProgram, type DialogRequest, dialogPrograms } from './dialogPrograms';

export type DialogAnswer =
  /** The output is a path where the dialog asked for one. */
  | { status: 'confirmed'; output: string }
  | { status: 'cancelled' }
  /** The system has no program that shows dialogs. */
  | { status: 'unavailable' };

export interface DialogSystem {
  platform: NodeJS.Platform;
  environment: NodeJS.ProcessEnv;
}

/** Shows a dialog of the system. The signal closes it. */
export async function runDialog(
  request: DialogRequest,
  { platform, environment }: DialogSystem,
  signal?: AbortSignal,
): Promise<DialogAnswer> {
  for (const program of dialogPrograms(request, platform, environment)) {
    const answer = await runProgram(program, environment, signal);
    if (answer.status !== 'unavailable') return answer;
  }
  return { status: 'unavailable' };
}

function runProgram(
  { name, arguments: programArguments, environment, cancelCode }: DialogProgram,
  ownEnvironment: NodeJS.ProcessEnv,
  signal: AbortSignal | undefined,
): Promise<DialogAnswer> {
  const options = { env: { ...ownEnvironment, ...environment }, signal, windowsHide: true };
  return new Promise(resolve => {
    execFile(name, programArguments, options, (error, output) => {
      if (!error) resolve({ status: 'confirmed', output: output.replace(/\r?\n$/, '') });
      else if (signal?.aborted || error.code === cancelCode) resolve({ status: 'cancelled' });
      else resolve({ status: 'unavailable' });
    });
  });
}
