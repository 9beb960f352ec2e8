/*
 * Draws one button for each settings section, in the order of `SETTINGS_SECTIONS`. A click only
 * dispatches the name; the mark on the open page comes from the tab record, so it moves once the
 * store has changed.
 */
import { useContext } from 'react';
import { SETTINGS_SECTIONS } from '../../state/settingsSections';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { Button } from '../../ui';

/** The list of the settings pages. */
export function SettingsSidebar({ tab }: { tab: TabRecord }) {
  // The action names the section but no tab, so which tab changes is up to the store.
  const { dispatch } = useContext(TabsContext.storeContext);
  return (
    <nav aria-label="Settings sections" className="flex flex-col gap-0.5 p-2">
      {SETTINGS_SECTIONS.map(name => (
        <Button
          key={name}
          variant="ghost"
          fullWidth
          isPressed={name === tab.settingsSection}
          aria-current={name === tab.settingsSection ? 'page' : undefined}
          className="justify-start aria-pressed:border-transparent aria-pressed:data-hovered:bg-selected"
          onClick={() => dispatch({ type: 'CHANGE_SETTINGS_SECTION', settingsSection: name })}
        >
          {name}
        </Button>
      ))}
    </nav>
  );
}
