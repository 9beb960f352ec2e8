/*
 * Switches between the light, the dark and the system theme. The choice is saved, mirrored in
 * local state for the list, and passed to the tabs store as a plain dark or light flag.
 */
import { useContext, useState } from 'react';
import { TabsContext } from '../../../state/tabs';
import { Select } from '../../../ui';
import { isDarkTheme, readUserTheme, setUserTheme, type UserTheme } from '../../../utils/theme';
import { SettingBlock } from '../parts/SettingBlock';

const THEME_OPTIONS: readonly { value: UserTheme; label: string }[] = [
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
  { value: 'follow_os_setting', label: 'Follow OS Settings' },
];

export function EditorTheme() {
  const { dispatch } = useContext(TabsContext.storeContext);
  // Passed uncalled, so the saved theme is read only for the first render.
  const [theme, setTheme] = useState(readUserTheme);

  // Saves first, because isDarkTheme is not given the choice. With follow_os_setting the choice
  // alone does not tell dark from light.
  function choose(chosen: UserTheme): void {
    setUserTheme(chosen);
    setTheme(chosen);
    dispatch({ type: 'SET_DARK_MODE', isDark: isDarkTheme() });
  }

  return (
    <SettingBlock title="Editor Theme">
      <Select aria-label="Editor theme" options={THEME_OPTIONS} value={theme} onChange={choose} />
    </SettingBlock>
  );
}
