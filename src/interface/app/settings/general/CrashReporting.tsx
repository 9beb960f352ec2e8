/*
 * Offers a switch that turns crash reports off, or a plain sentence in browser mode, where there
 * is nothing to switch. A change is stored and also sent over the channel.
 */
import { platform } from '../../../platform';
import { Toggle } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { useSetting } from '../parts/useSetting';

const TITLE = 'Crash reporting';

export function CrashReporting() {
  // Called before the early return, since hooks must run in the same order on each render. An
  // unset value shows the switch as off.
  const [isDisabled, setDisabled] = useSetting('disableCrashAnalytics');
  if (platform.kind === 'browser') {
    return <SettingBlock title={TITLE}>Crash reporting is disabled in browser mode.</SettingBlock>;
  }

  function change(disabled: boolean): void {
    setDisabled(disabled);
    platform.channelClient.send('DISABLE_CRASH_ANALYTICS', disabled);
  }

  return (
    <SettingBlock
      title={TITLE}
      hint="Anonymized crash reports help us understand where Sorvanta helps and continiously improve the software."
    >
      <Toggle
        className="@xl:mt-1.5"
        label="Disable Crash Analytics"
        isSelected={isDisabled === true}
        onChange={change}
      />
    </SettingBlock>
  );
}
