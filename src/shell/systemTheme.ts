import type { ShellWindow, SystemTheme } from './desktop/types';

export function themeName(theme: SystemTheme): 'dark' | 'light' {
  return theme.prefersDark() ? 'dark' : 'light';
}

/** Tells a page what the system prefers; the page decides whether the user wants to follow it. */
export async function applyTheme(window: ShellWindow, theme: SystemTheme): Promise<void> {
  const name = JSON.stringify(themeName(theme));
  await window.page.executeJavaScript(
    `localStorage.setItem('os_theme', ${name}); if (typeof __setTheme === 'function') __setTheme(${name});`,
  );
}
