import type { ShellPage } from '../../types';
import { type DialogSystem, runDialog } from './runDialog';

/** Tells the user of a failure that no page can show; in the page when the system has no dialogs. */
export async function showErrorBox(
  title: string,
  text: string,
  { page, platform = process.platform, environment = process.env }: Partial<DialogSystem> & { page?: ShellPage } = {},
): Promise<void> {
  const answer = await runDialog({ kind: 'error', title, text }, { platform, environment });
  if (answer.status !== 'unavailable') return;
  await page?.executeJavaScript(`alert(${JSON.stringify(`${title}\n\n${text}`)})`);
}
