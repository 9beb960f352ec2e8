/*
 * Draws one number field for each limit in the list below and keeps no values itself: they come in
 * through `values` and go out through `onChange`.
 */
import { useId } from 'react';
import { HelperText, NumberInput } from '../../../ui';
import type { FetchingOptions } from '../../../utils/fetchingOptions';
import { OptionRow } from './OptionRow';

/**
 * The names must be keys of the fetching options, as they index `values`. With `as const` they
 * stay literal types, from which `SafetyLimit` is derived, so a new entry here extends the type
 * and the form together.
 */
const limits = [
  { name: 'maxStreamPages', label: 'Maximum pages' },
  { name: 'maxScannedItems', label: 'Maximum scanned items' },
  { name: 'maxStreamDurationSeconds', label: 'Maximum duration (seconds)' },
] as const;

export type SafetyLimit = (typeof limits)[number]['name'];

export interface StreamSafetyLimitsProps {
  /**
   * Just the limits, so a caller can pass the whole options or an object with these three alone.
   */
  values: Pick<FetchingOptions, SafetyLimit>;
  /** Receives NaN for an emptied field, which stands for the default. */
  onChange: (name: SafetyLimit, value: number) => void;
}

/** The limits that pause a stream of pages. */
export function StreamSafetyLimits({ values, onChange }: StreamSafetyLimitsProps) {
  // Keeps the ids apart when the limits are drawn in more than one place at once.
  const id = useId();
  return (
    <div className="flex flex-col gap-1">
      <HelperText className="mb-1">
        Streaming pauses at the first safety limit, the match limit, or the end of results. Limits are checked after
        each page and reset on Resume. Raising them reads more data and may increase read capacity costs. Changes apply
        to the next fetch or Resume.
      </HelperText>
      {limits.map(({ name, label }) => (
        <OptionRow key={name} label={label} htmlFor={id + name}>
          <NumberInput
            id={id + name}
            aria-label={label}
            minValue={1}
            step={1}
            value={values[name]}
            onChange={value => onChange(name, value)}
            className="w-28"
          />
        </OptionRow>
      ))}
    </div>
  );
}
