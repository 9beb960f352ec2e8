import { memo } from 'react';
import { Button } from '../../../ui';

export interface SearchModeLineProps {
  isSearching: boolean;
  isForAllProfiles: boolean;
  onFlip: () => void;
}

/** Tells what the filter below it looks through, and changes it. */
export const SearchModeLine = memo(function SearchModeLine(props: SearchModeLineProps) {
  const { isSearching, isForAllProfiles, onFlip } = props;
  const text = isSearching ? 'Searching all profiles: @profile, region: filters' : restingText(isForAllProfiles);
  return (
    // As high as the longest text, so that no text moves the list.
    <div className="flex h-10 shrink-0 items-center gap-2 border-line border-t pr-1.5 pl-3 text-faint text-small">
      <span className="line-clamp-2 min-w-0 flex-1 leading-[14px]" title={text}>
        {text}
      </span>
      <Button
        variant="ghost"
        size="xs"
        className="h-6 px-2 text-small"
        title="Search tables across every loaded profile"
        isPressed={isForAllProfiles}
        onClick={onFlip}
      >
        All profiles
      </Button>
    </div>
  );
});

function restingText(isForAllProfiles: boolean): string {
  return isForAllProfiles ? 'The filter searches all profiles' : 'Type @ to search all profiles';
}
