/** Reports changes of the system's colour scheme, and where the window is: at first and whenever that changes. */
export function reportWindow(report: (subject: string, value?: unknown) => void): void {
  const dark = matchMedia('(prefers-color-scheme: dark)');
  dark.addEventListener('change', () => report('theme', dark.matches));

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
