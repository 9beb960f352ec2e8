/*
 * Shows the outcome of a format check on objects in S3 and offers their conversion before the
 * import. It keeps no state: the choice comes in as isConverted, and a click on the checkbox goes
 * out through onConvertedChange.
 */
import type { S3ConversionSummary } from '../../../../shared/protocol/transfer';
import { Checkbox, HelperText } from '../../../ui';
import { convertedAddress, describeFormatCheck, detectedFormatLabel } from './conversionTexts';

/**
 * Of 12 problems, the first 5 are listed.
 */
const PROBLEMS_SHOWN = 5;

export interface FormatCheckResultProps {
  result: S3ConversionSummary;
  /**
   * The choice as the parent holds it. When true, it also brings up the note on which files the
   * format and compression apply to.
   */
  isConverted: boolean;
  isDisabled: boolean;
  onConvertedChange: (isConverted: boolean) => void;
}

/** What the objects look like, and whether they are to be converted. */
export function FormatCheckResult({ result, isConverted, isDisabled, onConvertedChange }: FormatCheckResultProps) {
  // The detected format decides whether the checkbox appears: objects that are already DynamoDB
  // JSON need no conversion, as that is what it would write.
  const { detectedFormat, problems } = result;
  return (
    <section
      aria-label="Detected format"
      className="flex flex-col gap-2 rounded-field border border-line-strong bg-panel p-3 wrap-anywhere"
    >
      <p>
        <b className="font-semibold">Detected format:</b> {detectedFormatLabel(detectedFormat)}
      </p>
      <HelperText>{describeFormatCheck(result)}</HelperText>
      {problems.length > 0 && (
        <div className="text-bar text-warn">
          Values that cannot be converted:
          <ul>
            {problems.slice(0, PROBLEMS_SHOWN).map(({ key, row, message }) => (
              <li key={`${key} ${row}`}>{`${key} row ${row}: ${message}`}</li>
            ))}
          </ul>
        </div>
      )}
      {detectedFormat !== 'dynamodb-json' && (
        <Checkbox
          isSelected={isConverted}
          isDisabled={isDisabled}
          onChange={onConvertedChange}
          label={`Convert to DynamoDB JSON in S3 before import (writes ${convertedAddress(result)})`}
        />
      )}
      {isConverted && (
        <HelperText>
          The converted objects are imported as uncompressed DynamoDB JSON; the format and compression below apply to
          the source files only.
        </HelperText>
      )}
    </section>
  );
}
