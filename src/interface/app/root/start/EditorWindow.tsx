import { useEffect } from 'react';
import { isDarkTheme } from '../../../utils/theme';
import { ItemEditorWindow } from '../../screens';
import { applyDarkModeClasses } from './applyDarkModeClasses';
import { WindowFrame } from './WindowFrame';

/** The window of one item. It has no stores: it saves through the main window. */
export function EditorWindow() {
  useEffect(followTheme, []);
  return (
    <WindowFrame>
      <ItemEditorWindow />
    </WindowFrame>
  );
}

/** The main window stores the theme whenever it changes, of which the browser tells this one. */
function followTheme(): () => void {
  const life = new AbortController();
  const follow = () => {
    window.__setTheme?.();
    applyDarkModeClasses(isDarkTheme());
  };
  addEventListener('storage', follow, { signal: life.signal });
  return () => life.abort();
}
