import type { PageLink } from '../../types';
import { MENU_CHANNEL, type PageMenu } from '../pageMenu';
import { PageMenuBar } from './PageMenuBar';

/**
 * Draws the window's menu in the page: a button, and above everything that the page shows the menu that it opens.
 * Must run before the page's scripts. `isOffered` is asked whenever the menu opens.
 */
export function installPageMenu(link: PageLink, isOffered: (event: string) => boolean): void {
  const menuBar = new PageMenuBar(link, isOffered);
  link.listen(MENU_CHANNEL, menu => menuBar.setMenu(menu as PageMenu));
  void link.call(MENU_CHANNEL).then(menu => menuBar.setMenu(menu as PageMenu | undefined));
}
