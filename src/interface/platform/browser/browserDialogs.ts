import type { FileFilter } from '../../../shared/protocol/dialogs';
import type { Platform } from '../types';
import { promptForText } from './promptForText';
import { reserveDownload, uploadFile } from './sessionFiles';

/** Dialogs for files, in a page that cannot open the system's own and gets no paths from its browser. */
export const browserDialogs: Platform['dialog'] = {
  async showSaveDialog({ title, defaultPath, buttonLabel, filters = [] }) {
    const name = await promptForText({
      title: title || 'Save file',
      label: 'File name',
      initial: withExtension(defaultPath || title || 'export', filters),
      button: buttonLabel || 'Download',
      hint: 'The file will be saved by your browser. Use a .json or .csv extension for data exports.',
    });
    if (!name) return { canceled: true };
    return { canceled: false, filePath: await reserveDownload(withExtension(name, filters)) };
  },

  async showOpenDialog({ title, buttonLabel, properties, filters = [] }) {
    if (properties?.includes('openDirectory')) {
      const directory = await promptForText({
        title: title || 'Choose directory',
        label: 'Directory on this machine',
        initial: '',
        button: buttonLabel || 'Use directory',
        hint: 'Enter an absolute path. The Node server writes scheduled exports here.',
      });
      return directory ? { canceled: false, filePaths: [directory] } : { canceled: true, filePaths: [] };
    }
    const file = await chooseFile(filters);
    return file ? { canceled: false, filePaths: [await uploadFile(file)] } : { canceled: true, filePaths: [] };
  },
};

function chooseFile(filters: readonly FileFilter[]): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.hidden = true;
  const extensions = filters.flatMap(filter => filter.extensions).filter(extension => extension !== '*');
  input.accept = extensions.map(extension => `.${extension}`).join(',');
  // Some browsers forget one that is not in the page while its dialog is open.
  document.body.append(input);
  return new Promise<File | undefined>(resolve => {
    input.addEventListener('change', () => resolve(input.files?.[0]));
    input.addEventListener('cancel', () => resolve(undefined));
    input.click();
  }).finally(() => input.remove());
}

/** The backend writes what the extension says, so a name without one that fits gets the first of them. */
function withExtension(name: string, filters: readonly FileFilter[]): string {
  const extensions = filters.flatMap(filter => filter.extensions);
  const isComplete = extensions.some(extension => extension === '*' || name.toLowerCase().endsWith(`.${extension}`));
  const [first = 'json'] = extensions;
  return isComplete || (filters.length === 0 && name.includes('.')) ? name : `${name}.${first}`;
}
