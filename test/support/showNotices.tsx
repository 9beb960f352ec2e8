/*
 * Renders the toast container inside the contexts it is given, with the tabs and the queue that
 * openEditedTable resolves to, so that a test can look for its notices in the document.
 */
import { render } from '@testing-library/react';
import { ItemOperationsContext } from '../../src/interface/state/operations';
import { TabsContext } from '../../src/interface/state/tabs';
import { ToastContainer } from '../../src/interface/ui';
import type { openEditedTable } from './editedTable';

/** Draws what the user is told of the table. */
export function showNotices({ tabs, queue }: Awaited<ReturnType<typeof openEditedTable>>): void {
  render(
    <TabsContext.storeContext value={tabs}>
      <ItemOperationsContext.storeContext value={queue}>
        <ToastContainer />
      </ItemOperationsContext.storeContext>
    </TabsContext.storeContext>,
  );
}
