import { createRoot } from 'react-dom/client';
import { applyFont } from './applyFont';
import { EditorWindow } from './EditorWindow';
import { MainWindow } from './MainWindow';
import { refuseSelectingPage } from './refuseSelectingPage';

/** Draws the window that the page's address asks for. */
export function startInterface(): void {
  applyFont();
  document.addEventListener('keydown', refuseSelectingPage);
  const isEditor = location.href.endsWith('?editor=true');
  createRoot(document.getElementById('root')!).render(isEditor ? <EditorWindow /> : <MainWindow />);
}
