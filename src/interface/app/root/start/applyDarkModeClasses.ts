/** The page is dark exactly when both elements say so: the first for the styles, the second for the code editors. */
export function applyDarkModeClasses(isDark: boolean): void {
  document.documentElement.classList.toggle('dark-mode', isDark);
  document.body.classList.toggle('darkmode--activated', isDark);
}
