/*
 * Offers the regions that can be excluded as chips and reports the complete selection after each
 * change. It holds no state of its own.
 */
import { MultiSelectChips } from '../../../ui';
import { AWS_REGIONS, regionLabel } from '../../profiles/add/awsRegions';

export interface ExcludedRegionsPickerProps {
  /** Regions of the loaded profile, which may have some of its own. */
  options: readonly { name: string }[];
  /**
   * Despite its name this is the current selection on every render, so the caller must pass the
   * updated list back.
   */
  defaultValue?: readonly string[] | undefined;
  setSelectedValues: (names: string[]) => void;
}

export function ExcludedRegionsPicker({ options, defaultValue = [], setSelectedValues }: ExcludedRegionsPickerProps) {
  // The set drops duplicates and keeps the order of insertion. Excluded names are included so that
  // each chip has an option, even if the loaded profile lacks that region.
  const names = new Set([...AWS_REGIONS, ...options.map(({ name }) => name), ...defaultValue]);
  return (
    <MultiSelectChips
      aria-label="Excluded regions"
      placeholder="Add a region to exclude…"
      options={[...names].map(name => ({ value: name, label: regionLabel(name) }))}
      value={defaultValue}
      onChange={setSelectedValues}
    />
  );
}
