import { createRoot } from 'react-dom/client';
import { applyFont } from './applyFont';
import { EditorWindow } from './EditorWindow';
import { MainWindow } from './MainWindow';
import { onRenderError } from './onRenderError';
import { refuseSelectingPage } from './refuseSelectingPage';

/** Draws the window that the page's address asks for. */
export function startInterface(): void {
  applyFont();
  document.addEventListener('keydown', refuseSelectingPage);
  const isEditor = location.href.endsWith('?editor=true');
  const root = createRoot(document.getElementById('root')!, { onCaughtError: onRenderError });
  root.render(isEditor ? <EditorWindow /> : <MainWindow />);
}
