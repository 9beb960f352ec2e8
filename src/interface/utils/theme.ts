import { pageStorage } from './pageStorage';

export type Theme = 'light' | 'dark';
/** What the user can choose. */
export type UserTheme = Theme | 'follow_os_setting';

declare global {
  interface Window {
    /** Colours the page before anything else of it has loaded; defined in the page's head. */
    __setTheme?: () => void;
  }
}

export function isDarkTheme(): boolean {
  return (isFollowingOsTheme() ? pageStorage.osTheme.read() : readUserTheme()) === 'dark';
}

/** True also as long as the user has chosen nothing. */
export function isFollowingOsTheme(): boolean {
  return readUserTheme() === 'follow_os_setting';
}

export function setUserTheme(theme: UserTheme): void {
  pageStorage.userTheme.write(theme);
}

/** Remembers what the system prefers and tells whether the page is dark now. */
export function setOsTheme(theme: Theme): boolean {
  pageStorage.osTheme.write(theme === 'dark' ? 'dark' : 'light');
  window.__setTheme?.();
  return isDarkTheme();
}

export function readUserTheme(): UserTheme {
  const stored = pageStorage.userTheme.read();
  if (stored.length < 2 || stored === 'follow_os_setting') return 'follow_os_setting';
  return stored === 'dark' ? 'dark' : 'light';
}
