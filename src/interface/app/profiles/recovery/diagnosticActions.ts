import type { ProfileDiscoveryDiagnostic } from '../../../../shared/protocol/connections';
import { platform } from '../../../platform';
import { notifySuccess, notifyWarning } from '../../../state/Notifications';
import type { TabsAction } from '../../../state/tabs';
import { getOfflineConfig } from '../../root/session/getOfflineConfig';
import { chooseAwsFile } from './chooseAwsFile';

/** The screen that offers the actions. */
export interface DiagnosticHost {
  dispatch: (action: TabsAction) => void;
  openAddProfile: () => void;
}

export interface DiagnosticAction {
  label: string;
  /** Leads on by itself; the others help when it does not. */
  isNextStep?: boolean;
  /** Always offered without it. */
  isOffered?(diagnostic: ProfileDiscoveryDiagnostic): boolean;
  run(diagnostic: ProfileDiscoveryDiagnostic, host: DiagnosticHost): Promise<void> | void;
}

const configureLocal: DiagnosticAction = {
  label: 'Configure local endpoint',
  run: (_diagnostic, { dispatch }) => dispatch({ type: 'OPEN_SETTINGS_SECTION', settingsSection: 'Offline Settings' }),
};

/** What the user can do when no profile was found. */
const diagnosticActions: readonly DiagnosticAction[] = [
  { ...configureLocal, isNextStep: true, isOffered: ({ code }) => code === 'offline_no_local' },
  {
    label: 'Copy next command',
    isNextStep: true,
    isOffered: ({ code, command }) => Boolean(command) && code !== 'offline_no_local',
    run: async ({ command = '' }) => {
      await platform.clipboard.writeText(command);
      notifySuccess('Command copied.');
    },
  },
  {
    label: 'Retry',
    isNextStep: true,
    run: (_diagnostic, { dispatch }) => {
      dispatch({ type: 'PROFILES_REQUEST' });
      // Comes before the request of the loading screen, which then joins this load.
      const request = { offline: !navigator.onLine, offlineConfig: getOfflineConfig() };
      platform.channelClient.send('PROFILES_REQUEST', request);
    },
  },
  {
    label: 'Open AWS directory',
    isOffered: ({ code, files }) =>
      code !== 'aws_directory_missing' && files.some(({ source }) => source === 'default'),
    run: async ({ awsDirectory }) => {
      const problem = await platform.shell.openPath(awsDirectory);
      if (problem) notifyWarning(`Could not open the directory: ${problem}`);
    },
  },
  { label: 'Choose config file', run: () => chooseAwsFile('config') },
  { label: 'Choose credentials file', run: () => chooseAwsFile('credentials') },
  {
    label: 'Add a profile',
    isNextStep: true,
    // A file that cannot be read must be mended first; one that is missing is made.
    isOffered: ({ files }) =>
      files.length === 2 &&
      files.every(({ source, status }) => source === 'default' && ['readable', 'empty', 'missing'].includes(status)),
    run: (_diagnostic, { openAddProfile }) => openAddProfile(),
  },
  { ...configureLocal, isOffered: ({ code }) => code !== 'offline_no_local' },
  {
    label: 'Open AWS docs',
    isOffered: ({ docsUrl }) => docsUrl !== undefined,
    run: ({ docsUrl = '' }) =>
      platform.shell.openExternal(docsUrl).catch(async () => {
        await platform.clipboard.writeText(docsUrl);
        notifyWarning('AWS docs could not be opened, so the link was copied instead.');
      }),
  },
  {
    label: 'Copy diagnostics',
    run: async ({ code, summary, nextAction, details }) => {
      const lines = [`Sorvanta profile setup: ${code}`, summary, `Next action: ${nextAction}`, ...details];
      await platform.clipboard.writeText(lines.join('\n'));
      notifySuccess('Diagnostics copied.');
    },
  },
];

export function offeredActions(diagnostic: ProfileDiscoveryDiagnostic): DiagnosticAction[] {
  return diagnosticActions.filter(({ isOffered }) => isOffered?.(diagnostic) ?? true);
}

export async function runProfileDiagnosticAction(
  action: DiagnosticAction,
  diagnostic: ProfileDiscoveryDiagnostic,
  host: DiagnosticHost,
): Promise<void> {
  try {
    await action.run(diagnostic, host);
  } catch {
    notifyWarning('That action could not be completed. The diagnostics remain available to copy.');
  }
}
