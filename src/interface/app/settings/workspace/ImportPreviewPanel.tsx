/*
 * Shows the name, export date and counts of a workspace file before it is taken over, and hands
 * the user's choice to its parent. The panel itself changes nothing stored.
 */
import { Button, HelperText } from '../../../ui';
import { localTimeText } from '../../../utils/localTimeText';
import type { ApplyMode } from './applyWorkspace';
import type { ImportPreview } from './useWorkspaceFile';
import { countWorkspace, describeWorkspaceCounts } from './workspaceCounts';

interface ImportPreviewPanelProps {
  preview: ImportPreview;
  /**
   * In applyWorkspace, replace first marks the stored entries for removal and then puts in those
   * of the file, while merge adds to them. Either way the file's settings win over stored ones of
   * the same name.
   */
  onApply: (mode: ApplyMode) => void;
  onCancel: () => void;
}

/** Says what a chosen file holds, and asks what to do with it. */
export function ImportPreviewPanel({ preview, onApply, onCancel }: ImportPreviewPanelProps) {
  // The name may come with its folders, divided by either kind of slash; the heading keeps the
  // last part, so "C:\work\team.json" shows as "team.json". A file without an export time gets no
  // date.
  const { fileName, workspace } = preview;
  return (
    <section
      aria-label="Workspace import preview"
      className="flex flex-col gap-3 rounded-field border border-line-strong p-3"
    >
      <p className="font-semibold wrap-anywhere">
        {fileName.split(/[/\\]/).at(-1)}
        {workspace.exportedAt && (
          <span className="font-normal text-faint"> , exported {localTimeText(workspace.exportedAt)}</span>
        )}
      </p>
      <ul className="list-disc pl-5 text-soft">
        {describeWorkspaceCounts(countWorkspace(workspace)).map(line => (
          <li key={line}>{line}</li>
        ))}
      </ul>
      <HelperText>
        <strong>Merge</strong> keeps everything you have and adds what is new (favourites by id, history by content).{' '}
        <strong>Replace</strong> swaps your favourites, default queries, history and designer models for the file's.
        Secrets in the file are ignored either way. Settings and fetching options are taken from the file.
      </HelperText>
      <div className="flex flex-wrap gap-2">
        <Button variant="accent" aria-label="Merge workspace" onClick={() => onApply('merge')}>
          Merge
        </Button>
        <Button variant="danger" aria-label="Replace workspace" onClick={() => onApply('replace')}>
          Replace
        </Button>
        <Button aria-label="Cancel workspace import" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </section>
  );
}
