/*
 * Edits the proxy as free text. Each edit is stored, sent over the channel and followed by the
 * reload notice.
 */
import { platform } from '../../../platform';
import { Input } from '../../../ui';
import { ReloadNotice } from '../parts/ReloadNotice';
import { SettingBlock } from '../parts/SettingBlock';
import { useReloadNotice } from '../parts/useReloadNotice';
import { useTextSetting } from '../parts/useSetting';

export function ProxySettings() {
  const [proxy, setProxy] = useTextSetting('proxy');
  const [isChanged, setChanged] = useReloadNotice();

  // Called for every edit, so unfinished text is stored and sent too. An emptied field goes out as
  // an empty string, with no check of the format here.
  function change(text: string): void {
    setProxy(text);
    platform.channelClient.send('SET_PROXY', text);
    setChanged(true);
  }

  return (
    <SettingBlock
      title="Proxy Settings"
      hint="If you can't directly connect to the internet, the Sorvanta supports use of HTTP or HTTPS proxies. After changing this setting, please restart Sorvanta."
    >
      <Input aria-label="Proxy" value={proxy} onChange={change} />
      <ReloadNotice isVisible={isChanged} />
    </SettingBlock>
  );
}
