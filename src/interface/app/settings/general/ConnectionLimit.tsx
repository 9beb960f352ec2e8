/*
 * Edits the upper limit of connections per origin. Each change is stored as a setting, sent over
 * the channel and followed by the reload notice, all in one handler, so the setting and the
 * channel carry the same limit.
 */
import { platform } from '../../../platform';
import { DigitsInput } from '../parts/DigitsInput';
import { ReloadNotice } from '../parts/ReloadNotice';
import { SettingBlock } from '../parts/SettingBlock';
import { useReloadNotice } from '../parts/useReloadNotice';
import { useSetting } from '../parts/useSetting';

const TITLE = 'Maximum number of connections per origin';

export function ConnectionLimit() {
  const [maxSockets, setMaxSockets] = useSetting('maxSockets');
  const [isChanged, setChanged] = useReloadNotice();

  // The setting keeps a number or undefined, but the channel takes text: 25 goes out as "25", and
  // a cleared limit as an empty string.
  function change(limit: number | undefined): void {
    setMaxSockets(limit);
    platform.channelClient.send('MAX_SOCKETS', limit === undefined ? '' : String(limit));
    setChanged(true);
  }

  return (
    <SettingBlock
      title={TITLE}
      hint="This lets you set an upper bound on the number of concurrent requests to a given origin at a time. Lowering this value can reduce the number of throttling or timeout errors received. Make sure to restart Sorvanta after changing this setting."
    >
      <DigitsInput aria-label={TITLE} hint="50 if not set" className="w-40" value={maxSockets} onChange={change} />
      <ReloadNotice isVisible={isChanged} />
    </SettingBlock>
  );
}
