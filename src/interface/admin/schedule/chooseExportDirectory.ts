import { platform } from '../../platform';

/** Gives nothing when the user has changed their mind. */
export async function chooseExportDirectory(): Promise<string | undefined> {
  const { canceled, filePaths } = await platform.dialog.showOpenDialog({
    title: 'Choose the export directory',
    buttonLabel: 'Use this directory',
    properties: ['openDirectory', 'createDirectory'],
  });
  return canceled ? undefined : filePaths[0];
}
