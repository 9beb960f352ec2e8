import { setTimeout } from 'node:timers/promises';
import type { ShellPage, ShellWindow } from './desktop/types';

const PATIENCE_MS = 1000;

/** Whether one of the pages would ask the user before it closes. */
export async function hasUnsavedChanges(windows: readonly Pick<ShellWindow, 'page'>[]): Promise<boolean> {
  const answers = await Promise.all(windows.map(({ page }) => wouldAsk(page)));
  return answers.includes(true);
}

async function wouldAsk(page: ShellPage): Promise<boolean> {
  const answer = page.executeJavaScript("!dispatchEvent(new Event('beforeunload', { cancelable: true }))");
  return Promise.race([
    // A page that closes meanwhile has nothing to lose any more.
    answer.then(Boolean, () => false),
    // One that is too busy to answer may have.
    setTimeout(PATIENCE_MS, true),
  ]);
}
