import { useState } from 'react';
import type { IncludedProfiles } from '../../../../shared/protocol/connections';
import { platform } from '../../../platform';
import { notifyWarning } from '../../../state/Notifications';
import { Button, MultiSelectChips } from '../../../ui';
import { getSetting, setSetting } from '../../../utils/SettingsProvider';
import { useIpcListener } from '../../../utils/useIpcListener';
import { textsOf } from '../textsOf';
import { rememberIncludedProfiles } from './rememberIncludedProfiles';

export interface IncludedProfilesEditorProps {
  /** Names of the profiles that were found. */
  allProfiles: readonly string[];
  /** Adds a button that calls it as soon as one of them is included. */
  startLoading?: (() => void) | undefined;
}

/** Chooses the profiles that the backend loads. Each change is saved at once and takes effect with the next load. */
export function IncludedProfilesEditor({ allProfiles, startLoading }: IncludedProfilesEditorProps) {
  const [included, setIncluded] = useState(() => textsOf(getSetting('includedProfiles')));
  const shown = allProfiles.filter(name => included.includes(name));

  function adopt({ includedProfiles, revision }: Partial<IncludedProfiles>): void {
    const names = textsOf(includedProfiles);
    setIncluded(names);
    rememberIncludedProfiles(names, revision);
  }
  useIpcListener('INCLUDED_PROFILES_UPDATED', adopt);
  useIpcListener('INCLUDED_PROFILES_SAVE_FAILED', ({ message, ...stored }) => {
    if (stored.includedProfiles) adopt(stored);
    notifyWarning(message || 'Failed to save included AWS profiles.');
  });

  function choose(chosen: readonly string[]): void {
    // A profile that is missing today may be back tomorrow.
    const missing = included.filter(name => !allProfiles.includes(name));
    const includedProfiles = [...new Set([...missing, ...chosen])];
    setIncluded(includedProfiles);
    setSetting('includedProfiles', includedProfiles);
    platform.channelClient.send('INCLUDED_PROFILES', { includedProfiles, previousIncludedProfiles: included });
  }

  return (
    <div className="flex flex-col gap-3">
      <MultiSelectChips
        aria-label="Included AWS profiles"
        placeholder="Add a profile…"
        options={allProfiles.map(name => ({ value: name, label: name }))}
        value={shown}
        onChange={choose}
      />
      {startLoading && (
        <Button variant="accent" className="self-start" isDisabled={shown.length === 0} onClick={startLoading}>
          Load Profiles
        </Button>
      )}
    </div>
  );
}
