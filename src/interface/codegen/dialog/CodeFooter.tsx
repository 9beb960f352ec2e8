import Copy from 'lucide-react/icons/copy';
import Save from 'lucide-react/icons/save';
import { platform } from '../../platform';
import { copyText } from '../../state/copyText';
import { notifyError } from '../../state/Notifications';
import { useSaveResults } from '../../state/useSaveResults';
import { Button, ModalFooter } from '../../ui';

export interface CodeFooterProps {
  /** Empty while there is none. */
  code: string;
  /** Why there is no code. */
  error?: string | undefined;
  /** Proposed when the code is saved. */
  fileName: string;
}

/** The foot of a dialog that shows generated code: takes it to a file or to the clipboard. */
export function CodeFooter({ code, error, fileName }: CodeFooterProps) {
  const { saveText } = useSaveResults(platform.channelClient);

  function copy(): void {
    if (error || !code) notifyError(error || 'Nothing to copy yet', 'Nothing to copy');
    else void copyText(code);
  }
  function save(): void {
    if (error || !code) notifyError(error || 'Nothing to save yet', 'Nothing to save');
    else void saveText(code, fileName);
  }

  return (
    <ModalFooter>
      <Button icon={Save} onClick={save}>
        Save as...
      </Button>
      <Button variant="accent" icon={Copy} onClick={copy}>
        Copy to clipboard
      </Button>
    </ModalFooter>
  );
}
