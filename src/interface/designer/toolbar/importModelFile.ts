/*
 * Asks for a JSON file, reads it through the platform and shows the model found in it in the given
 * tab. The steps run in sequence, and an error thrown in one of them is notified.
 */
import { platform } from '../../platform';
import { notifyError } from '../../state/Notifications';
import { importModelFileText } from '../files';
import { showModel } from '../model';

/** Lets the user choose a model file and opens its model in the tab. */
export async function importModelFile(tabKey: string): Promise<void> {
  try {
    const { filePaths } = await platform.dialog.showOpenDialog({
      title: 'Import model',
      buttonLabel: 'Import',
      properties: ['openFile'],
      filters: [{ name: 'JSON', extensions: ['json'] }],
    });
    const [path] = filePaths;
    // No chosen file is not an error, so it ends without a message.
    if (!path) return;
    importModelFileText(await platform.readText(path), { setState: model => void showModel(tabKey, model) });
  } catch (error) {
    notifyError(error, 'Could not read the model file');
  }
}
