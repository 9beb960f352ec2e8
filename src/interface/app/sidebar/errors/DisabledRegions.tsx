import { Button } from '../../../ui';
import { disabledRegionsText } from './regionTexts';

export interface DisabledRegionsProps {
  /** In alphabetical order. */
  names: string[];
  /** Those among them that no profile needs. */
  excludable: string[];
  onExclude: (names: string[]) => void;
}

/** Counts the regions that the account does not use. */
export function DisabledRegions({ names, excludable, onExclude }: DisabledRegionsProps) {
  if (names.length === 0) return null;
  return (
    <div className="flex flex-wrap items-center gap-x-2 px-4 py-1.5 text-faint text-small">
      <span title={`Not enabled: ${names.join(', ')}`}>{disabledRegionsText(names)}</span>
      {excludable.length > 0 && (
        <Button variant="link" size="xs" className="text-small" onClick={() => onExclude(excludable)}>
          {excludable.length === 1 ? 'Exclude this region' : 'Exclude these regions'}
        </Button>
      )}
    </div>
  );
}
