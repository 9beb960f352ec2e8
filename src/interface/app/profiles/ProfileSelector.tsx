import { useEffect, useEffectEvent } from 'react';
import { NativeSelect } from '../../ui';

export interface ProfileSelectorProps {
  /** Handed to `onValueChange` at first and whenever it becomes another one. */
  defaultValue: string;
  selectedValue: string;
  options: readonly string[];
  onValueChange: (profileName: string) => void;
}

/** Switches the active profile. */
export function ProfileSelector({ defaultValue, selectedValue, options, onValueChange }: ProfileSelectorProps) {
  const announce = useEffectEvent(onValueChange);
  useEffect(() => {
    announce(defaultValue);
  }, [defaultValue]);

  return (
    <NativeSelect
      id="profile-selector"
      size="xs"
      name="profile"
      aria-label="Active profile"
      title={selectedValue}
      className="w-42"
      value={selectedValue}
      onChange={onValueChange}
      options={options}
    />
  );
}
