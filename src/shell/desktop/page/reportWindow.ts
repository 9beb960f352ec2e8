/** Reports the system's colour scheme, how far the document is and that the window has another place. */
export function reportWindow(report: (subject: string, value?: unknown) => void): void {
  const dark = matchMedia('(prefers-color-scheme: dark)');
  report('theme', dark.matches);
  dark.addEventListener('change', () => report('theme', dark.matches));
  window.addEventListener('DOMContentLoaded', () => report('document-ready'));
  window.addEventListener('load', () => report('load-finished'));

  let place = '';
  // No event tells that a window was moved.
  setInterval(() => {
    const current = describePlace();
    if (current === place) return;
    place = current;
    report('moved');
  }, 500);
}

function describePlace(): string {
  return [screenX, screenY, outerWidth, outerHeight].join();
}
