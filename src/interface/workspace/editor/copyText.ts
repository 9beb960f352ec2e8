import { platform } from '../../platform';
import { notifyError, notifySuccess } from '../../state/Notifications';

/** Puts the text on the clipboard and says so once it is there. */
export async function copyText(text: string): Promise<void> {
  try {
    await platform.clipboard.writeText(text);
    notifySuccess('Copied to clipboard!');
  } catch (error) {
    notifyError(error, 'Nothing was copied');
  }
}
