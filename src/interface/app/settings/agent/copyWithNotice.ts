import { copyToClipboard } from '../../../platform/safeErrors';
import { notifyError, notifyInfo } from '../../../state/Notifications';

/** Copies a text and tells the user so by its label. */
export async function copyWithNotice(text: string, label: string): Promise<void> {
  try {
    await copyToClipboard(text);
    notifyInfo(`${label} copied to clipboard`);
  } catch (error) {
    notifyError(error, 'Copy failed');
  }
}
