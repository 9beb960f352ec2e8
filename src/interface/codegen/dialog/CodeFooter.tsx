import Copy from 'lucide-react/icons/copy';
import Save from 'lucide-react/icons/save';
import { platform } from '../../platform';
import { copyToClipboard } from '../../platform/safeErrors';
import { notifyError, notifySuccess } from '../../state/Notifications';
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

  async function copy(): Promise<void> {
    if (error || !code) return notifyError(error || 'Nothing to copy yet', 'Nothing to copy');
    try {
      await copyToClipboard(code);
      notifySuccess('Copied to clipboard!');
    } catch (failure) {
      notifyError(failure, 'The code was not copied');
    }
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
      <Button variant="accent" icon={Copy} onClick={() => void copy()}>
        Copy to clipboard
      </Button>
    </ModalFooter>
  );
}
