/*
 * Edits how HTTPS connections to AWS are verified: extra certificate bundles, and a switch that
 * accepts untrusted certificates. Both handlers store the value, send it over a channel of its own
 * and raise the same reload notice, since neither takes effect before the next profile reload.
 */
import { platform } from '../../../platform';
import { HelperText, Input, Toggle } from '../../../ui';
import { ReloadNotice } from '../parts/ReloadNotice';
import { SettingBlock } from '../parts/SettingBlock';
import { useReloadNotice } from '../parts/useReloadNotice';
import { useSetting, useTextSetting } from '../parts/useSetting';

export function HttpsCertificates() {
  const [paths, setPaths] = useTextSetting('customCAsPaths');
  // Unset counts as false, so the switch is on only after an explicit choice.
  const [isUntrustedAllowed, setUntrustedAllowed] = useSetting('allowUnauthorizedHttpsConnections');
  const [isChanged, setChanged] = useReloadNotice();

  // Runs on each edit and passes the text on as typed; the commas are not split here.
  function changePaths(text: string): void {
    setPaths(text);
    platform.channelClient.send('CHANGE_CA_PATHS', text);
    setChanged(true);
  }
  // isAllowed is stored and sent with the same meaning, true for accepting untrusted certificates.
  // Negating it for the channel would make the two disagree.
  function allowUntrusted(isAllowed: boolean): void {
    setUntrustedAllowed(isAllowed);
    // The channel says the opposite of its name.
    platform.channelClient.send('REJECT_UNAUTHORIZED_HTTPS_CONNECTIONS', isAllowed);
    // Set for either direction, because turning the switch off also waits for a reload.
    setChanged(true);
  }

  return (
    <SettingBlock title="Custom HTTPS Certificates">
      <Input aria-label="Custom certificate bundle paths" value={paths} onChange={changePaths} />
      <HelperText>
        Comma separated; Absolute paths to custom certificate bundle needed to access AWS services. Certificate
        verification stays enabled; the bundle only adds trusted roots. Applied on the next profile reload (Reload
        profile in the header, or restart Sorvanta).
      </HelperText>
      <Toggle
        label="Allow untrusted HTTPS certificates"
        hint="Off by default. Turn on only for endpoints with self-signed certificates you trust; it disables TLS verification for all AWS calls after the next profile reload."
        isSelected={isUntrustedAllowed === true}
        onChange={allowUntrusted}
      />
      <ReloadNotice isVisible={isChanged} />
    </SettingBlock>
  );
}
