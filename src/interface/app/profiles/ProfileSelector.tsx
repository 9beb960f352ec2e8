import { useContext, useEffect, useEffectEvent, useState } from 'react';
import { TabsContext } from '../../state/tabs';
import { NativeSelect, ShortenedName } from '../../ui';
import { AddProfileModal } from './add';

export interface ProfileSelectorProps {
  /** Handed to `onValueChange` at first and whenever it becomes another one. */
  defaultValue: string;
  selectedValue: string;
  options: readonly string[];
  onValueChange: (profileName: string) => void;
}

/** What stands under the profiles. No profile can have such a name, since the values hold a line break. */
const ADD = { value: '\nadd', label: '+ Add new profile' };
const SELECT_MORE = { value: '\nselect', label: '+ Select more profiles' };

/** Switches the active profile, and leads to further ones. */
export function ProfileSelector({ defaultValue, selectedValue, options, onValueChange }: ProfileSelectorProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const [isAdding, setAdding] = useState(false);
  const announce = useEffectEvent(onValueChange);
  useEffect(() => {
    announce(defaultValue);
  }, [defaultValue]);

  function choose(value: string): void {
    if (value === ADD.value) setAdding(true);
    else if (value === SELECT_MORE.value) dispatch({ type: 'OPEN_SETTINGS_SECTION', settingsSection: 'General' });
    else onValueChange(value);
  }

  return (
    <>
      <div className="relative w-[clamp(168px,18vw,260px)]">
        <NativeSelect
          id="profile-selector"
          size="xs"
          name="profile"
          aria-label="Active profile"
          title={selectedValue}
          selectClassName="text-transparent"
          value={selectedValue}
          onChange={choose}
          options={[...options, ADD, SELECT_MORE]}
        />
        {/* In the place of the control's own text, which would be cut at its end. */}
        <span
          aria-hidden
          className="pointer-events-none absolute inset-y-0 right-6 left-2 flex items-center font-medium"
        >
          <ShortenedName name={selectedValue} />
        </span>
      </div>
      <AddProfileModal isVisible={isAdding} onClose={() => setAdding(false)} />
    </>
  );
}
