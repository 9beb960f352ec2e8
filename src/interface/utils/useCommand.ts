import type { UiCommand } from '../../shared/protocol/commands';
import { isDialogOpen } from './isDialogOpen';
import { useIpcListener } from './useIpcListener';

/** Carries a command out, but not behind a dialog: that belongs to what it was opened over. */
export function useCommand(command: UiCommand, run: () => void): void {
  useIpcListener(command, () => {
    if (!isDialogOpen()) run();
  });
}
