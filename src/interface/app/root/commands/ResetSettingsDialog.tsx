/*
 * Asks before all settings are reset and names what goes with them. The command takes stock of the
 * stored names and of unsaved changes and then opens the dialog. The danger button calls reset(),
 * which either stops to show a new warning or waits for resetAllSettings and closes.
 */
import { useState } from 'react';
import { Button, Callout, HelperText, ModalBase, ModalBody, ModalFooter } from '../../../ui';
import { hasUnsavedChanges } from '../../../utils/reloadPage';
import { resetNames } from '../../../utils/storage/storedEntries';
import { useIpcListener } from '../../../utils/useIpcListener';
import { resetAllSettings } from './resetAllSettings';

/** Answers the command that resets all settings: says what goes with them, and asks once. */
export function ResetSettingsDialog() {
  const [isVisible, setVisible] = useState(false);
  const [isResetting, setResetting] = useState(false);
  // What the dialog's text is drawn from. The command replaces it before each opening, so the
  // first value merely fills the state until then.
  const [loss, setLoss] = useState({ names: resetNames(), hasUnsavedChanges: false });
  const close = () => setVisible(false);
  useIpcListener('UI/RESET_ALL_SETTINGS', () => {
    setLoss({ names: resetNames(), hasUnsavedChanges: hasUnsavedChanges() });
    setVisible(true);
  });

  // When unsaved changes turn up after the opening, the first click only adds the warning and the
  // dialog stays. The next click finds loss.hasUnsavedChanges set and goes through.
  async function reset(): Promise<void> {
    // An item's own window may have brought a change since the dialog opened.
    if (hasUnsavedChanges() && !loss.hasUnsavedChanges) return setLoss({ ...loss, hasUnsavedChanges: true });
    setResetting(true);
    await resetAllSettings();
    // Also reached when the backend refuses: resetAllSettings turns that into a notice instead of
    // throwing, so the dialog closes then too.
    setResetting(false);
    close();
  }

  return (
    <ModalBase
      isVisible={isVisible}
      isBusy={isResetting}
      onClose={close}
      modalTitle="Reset all settings?"
      content={() => (
        <ModalBody>
          <p>Sorvanta goes back to its defaults and loads anew. You lose:</p>
          <ul className="list-disc pl-5">
            <li>
              All settings, such as AWS files, chosen profiles, regions, certificates, proxy, the OpenAI API key and
              scheduled exports
            </li>
            {loss.names.map(name => (
              <li key={name}>{name}</li>
            ))}
          </ul>
          <HelperText>Favorites, default queries and change histories stay.</HelperText>
          {loss.hasUnsavedChanges && <Callout tone="warning">Changes that are not saved will be lost.</Callout>}
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button isDisabled={isResetting} data-autofocus="" onClick={close}>
            Cancel
          </Button>
          <Button variant="danger" isLoading={isResetting} onClick={() => void reset()}>
            Reset all settings
          </Button>
        </ModalFooter>
      )}
    />
  );
}
