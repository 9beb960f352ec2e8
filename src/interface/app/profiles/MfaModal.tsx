import { useState } from 'react';
import { platform } from '../../platform';
import { Button, Input, ModalBase, ModalBody, ModalFooter } from '../../ui';

export interface MfaModalProps {
  isVisible: boolean;
  profileName: string;
  /** Names the device to the user. */
  mfaDeviceArn: string;
  /** Says whether a code is being checked. */
  setLoading: (isLoading: boolean) => void;
  onClose: () => void;
  /** Takes the code in place of the backend, which starts a session with it otherwise. */
  onSubmit?: ((code: string) => void) | undefined;
  onSkip?: (() => void) | undefined;
}

/** Asks for the one-time code of a profile. */
export function MfaModal({
  isVisible,
  profileName,
  mfaDeviceArn,
  setLoading,
  onClose,
  onSubmit,
  onSkip,
}: MfaModalProps) {
  const [code, setCode] = useState('');

  function submit(): void {
    if (onSubmit) onSubmit(code);
    else platform.channelClient.send('MFA_CODE', { mfa: code, profileName });
    // Nobody answers to an empty code.
    setLoading(code !== '');
    onClose();
  }

  function skip(): void {
    onSkip?.();
    onClose();
    setLoading(false);
  }

  return (
    <ModalBase
      isVisible={isVisible}
      modalTitle="Multi-factor Authentication"
      onClose={skip}
      onSubmit={submit}
      content={() => (
        <ModalBody>
          <p className="wrap-anywhere">
            Profile <strong className="font-semibold text-normal">{profileName}</strong> is secured using MFA. Please
            enter the code from device <code className="font-code text-normal">{mfaDeviceArn}</code>:
          </p>
          <Input
            aria-label="Security code"
            placeholder="Security Code"
            value={code}
            onChange={setCode}
            size="md"
            inputClassName="tabular-nums"
            inputProps={{ autoComplete: 'one-time-code', inputMode: 'numeric', 'data-autofocus': '' }}
          />
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={skip}>Skip profile</Button>
          <Button variant="accent" onClick={submit}>
            Submit
          </Button>
        </ModalFooter>
      )}
    />
  );
}
