import type { Dispatch } from 'react';
import type { TabRecord, TabsAction } from '../../../state/tabs';
import { sectionScreens } from '../../screens';

const isCovered = ({ activeSection }: TabRecord) => sectionScreens[activeSection].content !== undefined;

/** Whether the tab shows the items of its table. */
export function areItemsInView(tab: TabRecord): boolean {
  return tab.showData && !isCovered(tab);
}

/** Has the tab in front show the items of its table. */
export function bringItemsIntoView(tab: TabRecord, dispatch: Dispatch<TabsAction>): void {
  dispatch({ type: 'SHOW_DATA', showData: true });
  if (isCovered(tab)) dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'DATA' });
}
