import { copyText } from '../../../state/copyText';
import { notifyInfo } from '../../../state/Notifications';

/** Copies a text and tells the user so by its label. */
export function copyWithNotice(text: string, label: string): Promise<void> {
  return copyText(text, () => notifyInfo(`${label} copied to clipboard`));
}
