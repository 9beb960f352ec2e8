/*
 * Theme changes reach the page through the tabs store. A system theme, from the IPC event or from
 * a media query at mount, goes to `followSystem`, which may dispatch it; the store's flag then
 * drives the classes on the document.
 */
import { type PropsWithChildren, useContext, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { platform } from '../../../platform';
import { TabsContext } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { isFollowingOsTheme, setOsTheme, type Theme } from '../../../utils/theme';
import { useIpcListener } from '../../../utils/useIpcListener';
import { applyDarkModeClasses } from './applyDarkModeClasses';
import { useOnlineStatusNotice } from './useOnlineStatusNotice';

/** Keeps the page in the theme that the store names, and the store in that of the system while the user follows it. */
export function ThemeProvider({ children }: PropsWithChildren) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const isDark = useStoreSelector(TabsContext, state => state.isDarkModeEnabled);
  useOnlineStatusNotice();

  function followSystem(theme: Theme): void {
    // `setOsTheme` runs for each system theme, also when the user has fixed one; only the dispatch
    // depends on following the system.
    const isDark = setOsTheme(theme);
    if (isFollowingOsTheme()) dispatch({ type: 'SET_DARK_MODE', isDark });
  }
  useIpcListener('THEME_CHANGED', ({ theme }) => followSystem(theme));

  // An effect event sees the current `followSystem`, so the effect below can run once at mount
  // without listing it.
  const followBrowser = useEffectEvent(() => {
    if (platform.kind !== 'browser') return;
    followSystem(matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light');
  });
  useEffect(() => followBrowser(), []);

  // A layout effect runs before the browser paints, so no frame shows the new state with the old
  // classes.
  useLayoutEffect(() => {
    window.__setTheme?.();
    applyDarkModeClasses(isDark);
  }, [isDark]);

  return children;
}
