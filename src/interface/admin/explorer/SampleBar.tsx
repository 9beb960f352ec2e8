/*
 * Lets the user choose an item limit, start a sample and return to the loaded items. Only the
 * chosen limit is kept here; the owner does the reading and tells through the props whether it is
 * running.
 */
import { useState } from 'react';
import { SCHEMA_SAMPLE_LIMITS, type SchemaSampleLimit } from '../../../shared/protocol/tableTools';
import { Button, NativeSelect } from '../../ui';

/**
 * The select works with strings, so each option carries its number along and nothing has to be
 * parsed back.
 */
const LIMITS = SCHEMA_SAMPLE_LIMITS.map(limit => ({
  value: String(limit),
  label: `${limit.toLocaleString()} items max`,
  limit,
}));

export interface SampleBarProps {
  isSampling: boolean;
  onSample: (limit: SchemaSampleLimit) => void;
  /** Goes back to the loaded items. Absent while these are shown. */
  onDrop: (() => void) | undefined;
}

/** Reads items for the explorer alone. */
export function SampleBar({ isSampling, onSample, onDrop }: SampleBarProps) {
  // Holds the whole option, not just its text. The assertion relies on SCHEMA_SAMPLE_LIMITS having
  // at least one entry.
  const [chosen, setChosen] = useState(LIMITS[0]!);
  return (
    <>
      <NativeSelect
        aria-label="Sample limit"
        size="xs"
        options={LIMITS}
        value={chosen.value}
        onChange={value => setChosen(LIMITS.find(known => known.value === value) ?? chosen)}
      />
      <Button size="xs" variant="accent" isLoading={isSampling} onClick={() => onSample(chosen.limit)}>
        Sample table
      </Button>
      {onDrop && (
        <Button size="xs" isDisabled={isSampling} onClick={onDrop}>
          Use loaded results
        </Button>
      )}
    </>
  );
}
