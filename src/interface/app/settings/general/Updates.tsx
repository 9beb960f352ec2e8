/*
 * Draws the switch for automatic updates, and passes each change on twice: into the stored
 * settings and to the backend.
 */
import { platform } from '../../../platform';
import { Toggle } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { useSetting } from '../parts/useSetting';

/** In a browser there is nothing to install. */
export function Updates() {
  const [isAutomatic, setAutomatic] = useSetting('autoUpdates');
  // Stands below the hook, since React needs hooks to run in the same order on every render.
  if (platform.kind === 'browser') return null;

  function change(automatic: boolean): void {
    setAutomatic(automatic);
    platform.channelClient.send('SET_AUTO_UPDATES', automatic);
  }

  // A setting that was never stored counts as on; only an explicit false turns the switch off.
  return (
    <SettingBlock title="Updates">
      <Toggle
        className="@xl:mt-1.5"
        label="Install updates automatically"
        hint="On by default: new versions download in the background and install on the next launch. Turn off to stay on the installed version, for example after rolling back to an earlier release. Applies the next time Sorvanta starts."
        isSelected={isAutomatic !== false}
        onChange={change}
      />
    </SettingBlock>
  );
}
