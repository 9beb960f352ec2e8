import { createRoot } from 'react-dom/client';
import { getSetting } from '../../../utils/SettingsProvider';
import { isDarkTheme } from '../../../utils/theme';
import { applyDarkModeClasses } from './applyDarkModeClasses';
import { EditorWindow } from './EditorWindow';
import { MainWindow } from './MainWindow';
import { refuseSelectingPage } from './refuseSelectingPage';

/** Draws the window that the page's address asks for. */
export function startInterface(): void {
  document.body.className = getSetting('font') ?? '';
  applyDarkModeClasses(isDarkTheme());
  document.addEventListener('keydown', refuseSelectingPage);
  const isEditor = location.href.endsWith('?editor=true');
  createRoot(document.getElementById('root')!).render(isEditor ? <EditorWindow /> : <MainWindow />);
}
