/*
 * Prepares the page and then mounts one of two windows. Font and theme classes and the page-wide
 * listeners are in place before React draws, so they hold from the first render.
 */
import { createRoot } from 'react-dom/client';
import { applyFont } from './applyFont';
import { EditorWindow } from './EditorWindow';
import { MainWindow } from './MainWindow';
import { onRenderError } from './onRenderError';
import { refuseDistantUndo } from './refuseDistantUndo';
import { refuseSelectingPage } from './refuseSelectingPage';
import { refuseStrayPresses } from './refuseStrayPresses';

/** Draws the window that the page's address asks for. */
export function startInterface(): void {
  applyFont();
  document.addEventListener('keydown', refuseSelectingPage);
  document.addEventListener('beforeinput', refuseDistantUndo);
  refuseStrayPresses();
  // The address must end in exactly this query; anything else opens the main window.
  const isEditor = location.href.endsWith('?editor=true');
  const root = createRoot(document.getElementById('root')!, { onCaughtError: onRenderError });
  root.render(isEditor ? <EditorWindow /> : <MainWindow />);
}
