import type { CDPSession } from 'puppeteer-core/internal/api/CDPSession.js';

/**
 * Stops a script that keeps its page from answering for longer than the patience, in milliseconds. The browser leaves
 * such a page alone as long as it is joined: the user could not even close the window.
 */
export function stopEndlessScripts(session: CDPSession, patience: number, onStop: () => void): void {
  let isSilent = false;
  /** A page that waits for the user cannot answer either. */
  let hasDialog = false;
  const hear = () => {
    isSilent = false;
  };
  session.on('Page.javascriptDialogOpening', () => {
    hasDialog = true;
  });
  session.on('Page.javascriptDialogClosed', () => {
    hasDialog = false;
    hear();
  });

  const timer = setInterval(() => {
    if (session.detached) clearInterval(timer);
    if (session.detached || hasDialog) return;
    if (isSilent) {
      onStop();
      session.send('Runtime.terminateExecution').catch(() => {});
    }
    isSilent = true;
    // A page that is just being replaced answers with an error.
    session.send('Runtime.evaluate', { expression: '0' }).then(hear, hear);
  }, patience);
  timer.unref();
}
