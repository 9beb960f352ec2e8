/**
 * Colours the page before its styles and scripts have loaded, by the rule of utils/theme.ts.
 * A file of its own, since the page's policy allows no script inside the page. The shell calls the function as well.
 */
window.__setTheme = () => {
  const chosen = localStorage.getItem('user_theme') ?? '';
  const isFollowing = chosen.length < 2 || chosen === 'follow_os_setting';
  const isDark = (isFollowing ? (localStorage.getItem('os_theme') ?? preferredTheme()) : chosen) === 'dark';
  const { classList, style } = document.documentElement;
  classList.toggle('dark-mode', isDark);
  style.backgroundColor = isDark ? '#0f1216' : 'white';
  style.colorScheme = isDark ? 'dark' : 'light';
};

/** Nothing is stored yet when the page comes to a browser for the first time. */
function preferredTheme() {
  return matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
}

window.__setTheme();
