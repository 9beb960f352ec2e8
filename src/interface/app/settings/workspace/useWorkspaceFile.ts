/*
 * Gives a settings view the actions and state for moving a workspace out to a JSON file and back
 * in. Export reads the stored workspace and writes it where the user chose. Import takes two
 * steps: a chosen file is validated and held as a preview, and storage changes only when apply is
 * called with that preview and a mode. The asynchronous steps share one busy flag, and outcomes
 * reach the user as notifications.
 */
import { useContext, useState } from 'react';
import type { FileFilter } from '../../../../shared/protocol/dialogs';
import { platform } from '../../../platform';
import { notifyError, notifyInfo, notifySuccess } from '../../../state/Notifications';
import { TabsContext } from '../../../state/tabs';
import { getSetting } from '../../../utils/SettingsProvider';
import { RestartPage } from '../RestartPage';
import { announceSettings } from './announceSettings';
import { type ApplyMode, applyWorkspace } from './applyWorkspace';
import { validateWorkspaceFile } from './validateWorkspaceFile';
import { countWorkspace } from './workspaceCounts';
import { readWorkspace, type WorkspaceFile } from './workspaceFile';

const JSON_FILES: FileFilter[] = [{ name: 'JSON', extensions: ['json'] }];

export interface ImportPreview {
  /** With its path. */
  fileName: string;
  workspace: WorkspaceFile;
}

/** Writes the workspace to a file, and takes one over once the user has seen what it holds. */
export function useWorkspaceFile() {
  const { dispatch } = useContext(TabsContext.storeContext);
  const restartPage = useContext(RestartPage);
  const [isBusy, setBusy] = useState(false);
  const [preview, setPreview] = useState<ImportPreview>();

  // The catch turns a failure into a notification, so the flag is reset on failure as well as on
  // success and callers get no rejection to handle.
  async function run(work: () => Promise<void>, failureTitle: string): Promise<void> {
    setBusy(true);
    await work().catch(error => notifyError(error, failureTitle));
    setBusy(false);
  }

  const exportWorkspace = () =>
    run(async () => {
      const { filePath } = await platform.dialog.showSaveDialog({
        title: 'Export workspace',
        buttonLabel: 'Export',
        defaultPath: 'sorvanta-workspace.json',
        filters: JSON_FILES,
      });
      if (!filePath) return notifyInfo('Export aborted');
      // Read only after the dialog has closed, so the file holds what is stored at the moment of
      // writing and an aborted export reads nothing.
      const workspace = readWorkspace();
      await platform.writeText(filePath, JSON.stringify(workspace, null, 2));
      const { favourites, history } = countWorkspace(workspace);
      notifySuccess(`Workspace exported (${favourites} favourites, ${history} history entries).`);
    }, 'Workspace export failed');

  const importWorkspace = () =>
    run(async () => {
      const { filePaths } = await platform.dialog.showOpenDialog({
        title: 'Import workspace',
        buttonLabel: 'Import',
        properties: ['openFile'],
        filters: JSON_FILES,
      });
      // An aborted dialog yields no paths, which leaves fileName undefined.
      const [fileName] = filePaths;
      if (!fileName) return notifyInfo('Import aborted');
      // Content that is no workspace comes back as a result with its own title, while a file that
      // cannot be read rejects and ends in run.
      const result = validateWorkspaceFile(await platform.readText(fileName));
      if (result.ok) setPreview({ fileName, workspace: result.workspace });
      else notifyError(result.error, 'Workspace file rejected');
    }, 'Workspace import failed');

  function apply({ workspace }: ImportPreview, mode: ApplyMode): void {
    try {
      // Has to be read before applyWorkspace, which may overwrite the setting; announceSettings
      // needs the value from before.
      const former = { excludedRegions: getSetting('excludedRegions') };
      const { favourites, history, designerModels, earlierModels } = applyWorkspace(workspace, mode);
      announceSettings(dispatch, former);
      // Reached only when applying went through. After an error the preview stays, so the user can
      // try again or cancel.
      setPreview(undefined);
      notifySuccess(
        `Workspace ${mode === 'merge' ? 'merged' : 'imported'}: ${favourites} favourites, ${history} history entries, ${designerModels} designer models. Settings apply after the next reload. AWS files, certificates, proxy and connection limit stay as they are on this machine.`,
      );
      if (earlierModels.length > 0) {
        notifyInfo(`Your earlier designer models are kept as ${earlierModels.map(name => `"${name}"`).join(', ')}.`);
      }
      restartPage();
    } catch (error) {
      notifyError(error, 'Workspace import failed');
    }
  }
  return { isBusy, preview, exportWorkspace, importWorkspace, apply, cancel: () => setPreview(undefined) };
}
