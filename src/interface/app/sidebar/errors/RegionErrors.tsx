import { isCredentialError } from '../../../platform/safeErrors';
import type { RegionErrorGroup } from './groupRegionErrors';
import { ProfileLoadErrorPanel } from './ProfileLoadErrorPanel';
import { regionErrorTitle } from './regionTexts';

export interface RegionErrorsProps {
  groups: readonly RegionErrorGroup[];
  onExclude: (regions: string[]) => void;
  /** Lists the tables of these regions again. */
  onRetry: (regions: string[]) => void;
  /** Loads all profiles again. */
  onReload: () => void;
  /** Absent for a profile that knows no sign-in. */
  onAuthenticate: (() => void) | undefined;
  onSettings: () => void;
}

/** The regions that could not be loaded, one panel for each cause. */
export function RegionErrors(props: RegionErrorsProps) {
  const { groups, onExclude, onRetry, onReload, onAuthenticate, onSettings } = props;
  return (
    <div className="flex flex-col gap-2 px-2 py-1.5 empty:hidden">
      {groups.map(({ key, error, message, regions, excludable }) => (
        <ProfileLoadErrorPanel
          key={key}
          compact
          label={regionErrorTitle(regions)}
          message={message}
          regions={regions}
          error={error}
          onExclude={excludable ? () => onExclude(regions) : undefined}
          onAuthenticate={isCredentialError(error) ? onAuthenticate : undefined}
          {...(error.retryable ? { onRetry: () => onRetry(regions) } : { onReload })}
          onSettings={onSettings}
        />
      ))}
    </div>
  );
}
