import { platform } from '../platform';
import { copiedValue, rememberCopied } from '../ui';
import { notifyError, notifySuccess } from './Notifications';

/** Puts the text on the clipboard and says so once it is there, by default with the usual notice. */
export async function copyText(text: string, tell = () => notifySuccess('Copied to clipboard!')): Promise<void> {
  // A text that stands for a value as JSON is known as such already.
  if (copiedValue(text) === undefined) rememberCopied(text, text);
  try {
    await platform.clipboard.writeText(text);
    tell();
  } catch (error) {
    notifyError(error, 'Copy failed');
  }
}
