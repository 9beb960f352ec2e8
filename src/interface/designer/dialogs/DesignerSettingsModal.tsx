/*
 * Lets the user change how many characters the 'Other Attributes' column shows. The number lives
 * in the dialog while it is edited and goes to the stored settings on save, so Cancel leaves them
 * as they were.
 */
import { useState } from 'react';
import type { DialogControl } from '../../state/dialogs';
import { Button, ModalBase, ModalBody, ModalFooter, NumberInput } from '../../ui';
import { DESIGNER_SETTINGS_DEFAULTS, readDesignerSettings, setDesignerSetting } from '../model';

export function DesignerSettingsModal({ isVisible, onClose }: DialogControl) {
  // Read once, on the first render. The default steps in when no limit is stored; a stored 0 is
  // kept, as ?? replaces only null and undefined.
  const [limit, setLimit] = useState<number>(
    () => readDesignerSettings().attributesTruncateLength ?? DESIGNER_SETTINGS_DEFAULTS.attributesTruncateLength,
  );
  // NaN and infinity are refused here as well as negative numbers, while 0 is allowed.
  const isValid = Number.isFinite(limit) && limit >= 0;

  function save(): void {
    // The dialog's own submit also leads here, which the disabled button does not prevent.
    if (!isValid) return;
    setDesignerSetting('attributesTruncateLength', limit);
    onClose();
  }

  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      onSubmit={save}
      modalTitle="Settings"
      content={() => (
        <ModalBody>
          <NumberInput
            label="Attributes Truncate Limit"
            hint={
              isValid
                ? "The limit of characters rendered in the 'Other Attributes' column."
                : 'Enter a number of characters (0 or more).'
            }
            isInvalid={!isValid}
            isRequired
            minValue={0}
            step={10}
            value={limit}
            onChange={setLimit}
          />
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={onClose}>Cancel</Button>
          <Button variant="accent" isDisabled={!isValid} onClick={save}>
            Save
          </Button>
        </ModalFooter>
      )}
    />
  );
}
