/*
 * Holds two switches for the list of tables. Lazy loading is stored and sent over the channel, and
 * raises the reload notice because it applies with the next profile reload. Grouping by prefix is
 * only stored as a setting, so it raises no notice.
 */
import { platform } from '../../../platform';
import { Toggle } from '../../../ui';
import { ReloadNotice } from '../parts/ReloadNotice';
import { SettingBlock } from '../parts/SettingBlock';
import { useReloadNotice } from '../parts/useReloadNotice';
import { useSetting } from '../parts/useSetting';

export function RegionLoading() {
  // Compared with false, so an unset value shows as on, which is the default.
  const [isLazy, setLazy] = useSetting('lazyRegionLoading');
  // Compared with true, so an unset value shows as off, the opposite of the switch above.
  const [isGrouped, setGrouped] = useSetting('groupTablesByPrefix');
  const [isChanged, setChanged] = useReloadNotice();

  // The notice follows a change in either direction, even one that returns to the value in use.
  function changeLazy(lazy: boolean): void {
    setLazy(lazy);
    platform.channelClient.send('SET_LAZY_REGION_LOADING', lazy);
    setChanged(true);
  }

  return (
    <SettingBlock title="Region loading">
      <Toggle
        className="@xl:mt-1.5"
        label="Load regions lazily"
        hint="On by default: tables appear from the cache right away, the default region and the regions you keep open refresh in the background, and other regions load when you expand them. Turn off to scan every region of every profile before showing tables (slower startup). Applies on the next profile reload."
        isSelected={isLazy !== false}
        onChange={changeLazy}
      />
      <ReloadNotice isVisible={isChanged} />
      <Toggle
        label="Group tables by name prefix in the sidebar"
        hint="In regions with many tables, tables sharing a prefix (before the first &quot;-&quot;, &quot;_&quot; or &quot;.&quot;) collapse under one header."
        isSelected={isGrouped === true}
        onChange={setGrouped}
      />
    </SettingBlock>
  );
}
