/*
 * Shows the inputs for an S3 destination and reports edits to its owner, holding no values itself.
 * The hint below the fields uses the same check that the modal uses to allow the export, so the
 * two agree.
 */
import { FormField, HelperText, Input, NativeSelect } from '../../ui';
import { isS3Destination } from './s3Destination';

export interface S3Destination {
  path: string;
  /**
   * Empty when not given. It is text, not a number, so that an ID such as 012345678901 keeps its
   * leading zero.
   */
  bucketOwner: string;
  /**
   * Goes into the export request unchanged.
   */
  format: 'DYNAMODB_JSON' | 'ION';
}

export interface S3DestinationFieldsProps {
  value: S3Destination;
  /**
   * Gets only the edited field, such as { format: 'ION' }. The owner must merge it into the whole
   * value, or the other fields are lost.
   */
  onChange: (changes: Partial<S3Destination>) => void;
  /**
   * Set while an export runs, so that the fields go on showing the destination in use.
   */
  isDisabled: boolean;
}

/** Asks where in S3 an export goes, and in which form. */
export function S3DestinationFields({ value, onChange, isDisabled }: S3DestinationFieldsProps) {
  const { path, bucketOwner, format } = value;
  return (
    <>
      <FormField label="S3 destination" htmlFor="s3-export-path">
        <Input
          aria-label="S3 destination path"
          placeholder="s3://mybucket/exportpath"
          value={path}
          onChange={text => onChange({ path: text })}
          isDisabled={isDisabled}
          inputProps={{ id: 's3-export-path', autoComplete: 'off', spellCheck: false, 'data-autofocus': '' }}
        />
      </FormField>
      <div className="grid grid-cols-2 gap-4">
        <FormField label="Bucket owner account ID" htmlFor="s3-export-owner">
          <Input
            aria-label="Bucket owner account ID"
            placeholder="Optional, 12 digits"
            value={bucketOwner}
            onChange={text => onChange({ bucketOwner: text })}
            isDisabled={isDisabled}
            inputProps={{ id: 's3-export-owner', autoComplete: 'off', inputMode: 'numeric' }}
          />
        </FormField>
        <FormField label="Export format" htmlFor="s3-export-format">
          <NativeSelect
            id="s3-export-format"
            options={['DYNAMODB_JSON', 'ION']}
            value={format}
            onChange={chosen => onChange({ format: chosen })}
            isDisabled={isDisabled}
          />
        </FormField>
      </div>
      {!isS3Destination(path, bucketOwner) && (
        <HelperText>Enter a valid s3:// bucket path and optional 12-digit owner ID.</HelperText>
      )}
    </>
  );
}
