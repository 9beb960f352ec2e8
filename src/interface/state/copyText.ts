import { platform } from '../platform';
import { rememberCopied } from '../ui';
import { notifyError, notifySuccess } from './Notifications';

/** Puts the text on the clipboard and says so once it is there, by default with the usual notice. */
export async function copyText(
  text: string,
  tell = () => notifySuccess('Copied to clipboard!'),
  value = text,
): Promise<void> {
  rememberCopied(text, value);
  try {
    await platform.clipboard.writeText(text);
    tell();
  } catch (error) {
    notifyError(error, 'Copy failed');
  }
}
