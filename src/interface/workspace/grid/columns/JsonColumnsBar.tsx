/*
 * Draws a button for each saved path and hands that path to `onRemove` when it is pressed. The bar
 * keeps no state of its own, so a button goes only once the parent passes new `paths`.
 */
import { formatJsonPath } from '../../../../shared/text/documentPath';
import type { ItemPath } from '../../../../shared/values';
import { notifyError } from '../../../state/Notifications';
import { Button } from '../../../ui';

interface JsonColumnsBarProps {
  paths: readonly ItemPath[];
  onRemove: (path: ItemPath) => void;
}

/** The saved JSON columns, each to be taken away again. */
export function JsonColumnsBar({ paths, onRemove }: JsonColumnsBarProps) {
  function remove(path: ItemPath): void {
    // React's error boundaries don't catch what an event handler throws, so a removal that fails
    // is told here.
    try {
      onRemove(path);
    } catch (error) {
      notifyError(error);
    }
  }
  return (
    <div className="flex flex-wrap items-center gap-1 border-line border-b px-2.5 py-1 text-bar text-soft">
      <span className="mr-1">Saved JSON columns</span>
      {paths.map(path => {
        // Label and React key at once.
        const text = formatJsonPath(path);
        return (
          <Button
            key={text}
            size="xs"
            variant="ghost"
            className="h-6 px-2"
            aria-label={`Remove column ${text}`}
            onClick={() => remove(path)}
          >
            {text} ×
          </Button>
        );
      })}
    </div>
  );
}
