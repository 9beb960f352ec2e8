/*
 * Offers export and import of the user's workspace. The work and its state are in
 * useWorkspaceFile; this component draws the buttons and, while there is a preview, the panel that
 * asks how to apply it.
 */
import { Button, HelperText } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { ImportPreviewPanel } from './ImportPreviewPanel';
import { useWorkspaceFile } from './useWorkspaceFile';

export function WorkspaceSection() {
  // Both buttons are disabled while isBusy holds. The preview is handed back to apply together
  // with the chosen mode, so what is applied is the very file the panel described.
  const { isBusy, preview, exportWorkspace, importWorkspace, apply, cancel } = useWorkspaceFile();
  return (
    <SettingBlock title="Workspace">
      <HelperText className="@xl:mt-1.5">
        Export favourites, per-table default queries, query history, settings, fetching options and Single-Table
        Designer models to a JSON file, or import one. Credentials and API keys are never included.
      </HelperText>
      <div className="flex flex-wrap gap-2">
        <Button isDisabled={isBusy} onClick={exportWorkspace}>
          Export workspace
        </Button>
        <Button isDisabled={isBusy} aria-label="Import workspace" onClick={importWorkspace}>
          Import workspace…
        </Button>
      </div>
      {preview && <ImportPreviewPanel preview={preview} onApply={mode => apply(preview, mode)} onCancel={cancel} />}
    </SettingBlock>
  );
}
