import { getSetting } from '../../../utils/SettingsProvider';
import { isDarkTheme } from '../../../utils/theme';
import { applyDarkModeClasses } from './applyDarkModeClasses';

/** Draws the page in the font that the user has chosen. Its class takes the place of all others on the body. */
export function applyFont(): void {
  document.body.className = String(getSetting('font') ?? '');
  applyDarkModeClasses(isDarkTheme());
}
