import { useState } from 'react';
import { Button, Callout } from '../../ui';
import { useIpcListener } from '../../utils/useIpcListener';

export interface NoStreamProps {
  tableName: string;
  onCheck: () => void;
}

/** Stands in the place of the changes of a table that has no stream. */
export function NoStream({ tableName, onCheck }: NoStreamProps) {
  const [isHintShown, setHintShown] = useState(false);
  // The settings may have been saved to enable one.
  useIpcListener('UPDATE_TABLE_SETTINGS_RESULT', onCheck);
  return (
    <Callout icon title={`Streams are not enabled on ${tableName}`}>
      <p>
        Enable a DynamoDB Stream (NEW_AND_OLD_IMAGES shows full before/after diffs) in Table settings, then come back
        here to tail changes.
      </p>
      <div className="mt-2 flex gap-2">
        <Button size="xs" variant="accent" onClick={() => setHintShown(!openTableSettings())}>
          Open table settings
        </Button>
        <Button size="xs" onClick={onCheck}>
          Re-check
        </Button>
      </div>
      {isHintShown && (
        <p className="mt-2">Use the "Table settings" button in the header of this tab to enable the stream.</p>
      )}
    </Callout>
  );
}

/** Presses the button of the header, which knows how. Gives whether there is one. */
function openTableSettings(): boolean {
  const button = document.querySelector<HTMLElement>('button[aria-label="Open table settings"]');
  button?.click();
  return button !== null;
}
