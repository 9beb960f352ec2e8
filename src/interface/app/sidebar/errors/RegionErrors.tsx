import { isCredentialError } from '../../../platform/safeErrors';
import type { RegionRecord } from '../../../state/tabs';
import { Button } from '../../../ui';
import { groupRegionErrors } from './groupRegionErrors';
import { ProfileLoadErrorPanel } from './ProfileLoadErrorPanel';
import { disabledRegionsText, regionErrorTitle, sortNames } from './regionTexts';

export interface RegionErrorsProps {
  profileName: string;
  regions: readonly RegionRecord[];
  onExclude: (regions: string[]) => void;
  /** Loads all profiles again. */
  onReload: () => void;
  /** Absent for a profile that knows no sign-in. */
  onAuthenticate: (() => void) | undefined;
  onSettings: (() => void) | undefined;
}

/** The regions that could not be loaded, one panel for each cause, and those that the account does not use. */
export function RegionErrors(props: RegionErrorsProps) {
  const { profileName, regions, onExclude, onReload, onAuthenticate, onSettings } = props;
  const disabled = sortNames(regions.filter(region => region.disabled).map(({ name }) => name));
  return (
    <div className="flex flex-col gap-2 px-2 py-1.5 empty:hidden">
      {groupRegionErrors(regions, profileName).map(({ key, error, message, regions: names, excludable }) => (
        <ProfileLoadErrorPanel
          key={key}
          compact
          label={regionErrorTitle(names)}
          message={message}
          regions={names}
          error={error}
          onExclude={excludable ? () => onExclude(names) : undefined}
          onAuthenticate={isCredentialError(error) ? onAuthenticate : undefined}
          {...(error.retryable ? { onRetry: onReload } : { onReload })}
          onSettings={onSettings}
        />
      ))}
      {disabled.length > 0 && (
        <div className="flex flex-wrap items-center gap-x-2 px-2 text-faint text-small">
          <span title={`Not enabled: ${disabled.join(', ')}`}>{disabledRegionsText(disabled)}</span>
          <Button variant="link" size="xs" className="text-small" onClick={() => onExclude(disabled)}>
            {disabled.length === 1 ? 'Exclude this region' : 'Exclude these regions'}
          </Button>
        </div>
      )}
    </div>
  );
}
