import { countOf } from '../../../../shared/text/countOf';
import { LoadRegionsButton, loadingText } from '../loading/LoadRegionsButton';

export interface RegionLoadStatusProps {
  /** How many regions wait, and to how many profiles they belong. */
  notLoaded: number;
  profiles: number;
  /** How many regions are at it. */
  loading: number;
  onLoad: () => void;
}

/** Says which tables the search cannot know yet, and lists them. */
export function RegionLoadStatus({ notLoaded, profiles, loading, onLoad }: RegionLoadStatusProps) {
  if (notLoaded === 0 && loading === 0) return null;
  return (
    <div className="flex flex-col items-start gap-1 px-4 py-2 text-bar text-faint">
      <p role="status">
        {notLoaded > 0
          ? `${countOf(notLoaded, 'region')} in ${countOf(profiles, 'profile')} not loaded yet; their tables do not appear here.`
          : loadingText(loading)}
      </p>
      <LoadRegionsButton
        notLoaded={notLoaded}
        loading={loading}
        title="List the tables of every region that has not been loaded yet, in every profile"
        onLoad={onLoad}
      />
    </div>
  );
}
