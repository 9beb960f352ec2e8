import { storeIfPossible } from './storedJson';

export type Theme = 'light' | 'dark';

declare global {
  interface Window {
    /** Colours the page before anything else of it has loaded; defined in the page's head. */
    __setTheme?: () => void;
  }
}

export function isDarkTheme(): boolean {
  return (isFollowingOsTheme() ? localStorage.getItem('os_theme') : userTheme()) === 'dark';
}

/** True also as long as the user has chosen nothing. */
export function isFollowingOsTheme(): boolean {
  return userTheme() === 'follow_os_setting';
}

/** Remembers what the system prefers and tells whether the page is dark now. */
export function setOsTheme(theme: Theme): boolean {
  storeIfPossible('os_theme', theme === 'dark' ? 'dark' : 'light');
  window.__setTheme?.();
  return isDarkTheme();
}

function userTheme(): string {
  const stored = localStorage.getItem('user_theme') ?? '';
  return stored.length < 2 ? 'follow_os_setting' : stored;
}
