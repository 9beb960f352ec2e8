import type { AwsFileKind } from '../../../../shared/protocol/connections';
import { platform, promptForText } from '../../../platform';
import { notifySuccess } from '../../../state/Notifications';
import { setSetting } from '../../../utils/SettingsProvider';

/** Lets the user say where the AWS file of this kind lies. The next load reads it there. */
export async function chooseAwsFile(kind: AwsFileKind): Promise<void> {
  const path = await (platform.kind === 'desktop' ? chooseInDialog() : askForPath());
  if (!path) return;
  const isConfig = kind === 'config';
  platform.channelClient.send(
    'SET_CUSTOM_CONFIG_AND_CREDENTIALS_PATHS',
    isConfig ? { configFile: path } : { sharedCredentialsFile: path },
  );
  setSetting(isConfig ? 'customConfigFile' : 'customCredentialsFile', path);
  notifySuccess(`${isConfig ? 'Config' : 'Credentials'} path updated. Retry to use it.`);
}

async function chooseInDialog(): Promise<string | undefined> {
  const { filePaths } = await platform.dialog.showOpenDialog({ title: 'Choose AWS file', properties: ['openFile'] });
  return filePaths[0];
}

/** A browser would hand out a copy of the file in place of its path. */
function askForPath(): Promise<string | undefined> {
  return promptForText({
    title: 'Choose AWS file',
    label: 'Absolute file path',
    initial: '',
    button: 'Use file',
    hint: 'Enter the path to your AWS config or credentials file on this machine.',
  });
}
