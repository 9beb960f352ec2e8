import Info from 'lucide-react/icons/info';
import type { ReactNode } from 'react';
import { renderIcon, Tooltip, TooltipTrigger } from '../../ui';

/** Says above the grid why nothing can be edited in it. */
export function ReadOnlyNote({ children }: { children: ReactNode }) {
  return (
    <div className="flex items-center gap-1.5 border-line border-b bg-warn-tint px-2.5 py-1 text-bar text-warn">
      {children}
    </div>
  );
}

/** The rows are the result of the user's own script. */
export function TerminalNote() {
  return (
    <ReadOnlyNote>
      Terminal Mode (rows are read-only, scripts can write)
      <Tooltip
        title="These rows are read-only in Terminal Mode"
        description="The transformer function might alter the data in a way where transformed rows no longer correspond to the items inside the table. Scripts can still write to the table."
      >
        <TooltipTrigger aria-label="Why is the data read-only?">{renderIcon(Info, 'size-3.5')}</TooltipTrigger>
      </Tooltip>
    </ReadOnlyNote>
  );
}
