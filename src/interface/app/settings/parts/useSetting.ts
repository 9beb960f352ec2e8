import { useState } from 'react';
import { getSetting, type Settings, setSetting } from '../../../utils/SettingsProvider';

/** A setting as it was when the page came, and the function that changes it at once. */
export function useSetting<Key extends keyof Settings>(
  key: Key,
): [value: Settings[Key], setValue: (value: Settings[Key] | undefined) => void] {
  const [value, setValue] = useState(() => getSetting(key));
  return [
    value,
    changed => {
      setSetting(key, changed);
      setValue(getSetting(key));
    },
  ];
}

type TextSetting = {
  [Key in keyof Settings]-?: NonNullable<Settings[Key]> extends string ? Key : never;
}[keyof Settings];

/** A setting that may have come from a file, where it need not have been a text. */
export function useTextSetting(key: TextSetting): [value: string, setValue: (value: string) => void] {
  const [value, setValue] = useSetting(key);
  return [typeof value === 'string' ? value : '', setValue];
}
