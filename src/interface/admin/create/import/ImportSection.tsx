/*
 * Renders the settings for the S3 source of an import and reports each edit as a partial change to
 * its owner, which passes the new source back in. The format check is started here but runs in the
 * owner too; its status, result and progress text come back as props. The result feeds both the
 * panel about the detected format and the warning at the end of the section.
 */
import { useId } from 'react';
import { Button, Callout, FormField, HelperText, Input, NativeSelect, SectionCard, Spinner } from '../../../ui';
import { PLAIN_TEXT } from '../sections/plainText';
import { FormatCheckResult } from './FormatCheckResult';
import { S3_BUCKET_OWNER_OPTIONS, S3_COMPRESSION_OPTIONS, S3_FORMAT_OPTIONS } from './importSource';
import { s3ImportHint } from './s3ImportHint';
import type { SourceOfImport } from './useImportSource';

/**
 * The props are what the import source hook hands out, so the form can spread it into this
 * component; only the submission state is added.
 */
export interface ImportSectionProps extends SourceOfImport {
  /**
   * Blocks a new check and the conversion checkbox while the table is being created.
   */
  isSubmitting: boolean;
}

/** Asks which objects in S3 a new table is filled from. */
export function ImportSection({
  source,
  change,
  check,
  progressText,
  checkS3Format,
  isSubmitting,
}: ImportSectionProps) {
  const urlId = useId();
  // Also decides how progressText appears: with a spinner during a check, and as a plain status
  // line otherwise, for example for text that is there while no check runs.
  const isChecking = check.status === 'checking';
  // Before a check is done there is neither a result nor an error. Afterwards there can be both,
  // if some objects could be read and others not; the error then takes the place of the result
  // panel.
  const { result, error } = check.status === 'done' ? check : {};
  // Gets the result even when there is an error, so the hint can still use what was detected.
  const warning = s3ImportHint(source, result);
  return (
    <SectionCard kicker="Import" title="Import from S3 Settings">
      <div className="flex flex-col gap-4">
        <FormField
          label="Source S3 URL"
          htmlFor={urlId}
          hint="Example formats: s3://countries or s3://countries/territories/ or s3://countries/territories/cities.csv"
        >
          <HelperText>
            Choose the Amazon S3 storage source to import from. You can specify a bucket, a path within the bucket, or a
            specific file.
          </HelperText>
          <Input
            id={urlId}
            aria-label="Source S3 URL"
            value={source.url}
            onChange={url => change({ url })}
            inputProps={PLAIN_TEXT}
          />
        </FormField>
        <div className="flex items-center gap-3">
          <Button isDisabled={isChecking || isSubmitting} onClick={() => void checkS3Format()}>
            {isChecking ? 'Checking...' : 'Check file format'}
          </Button>
          <HelperText className="min-w-0 flex-1">
            Samples the first items to detect Sorvanta exports (tagged or plain JSON) versus DynamoDB JSON.
          </HelperText>
        </div>
        {isChecking && progressText && <Spinner label={progressText} className="shrink-0" />}
        {error && (
          <Callout tone="danger" role="alert">
            {error}
          </Callout>
        )}
        {result && !error && (
          <FormatCheckResult
            result={result}
            isConverted={source.isConverted}
            isDisabled={isSubmitting}
            onConvertedChange={isConverted => change({ isConverted })}
          />
        )}
        {!isChecking && progressText && (
          <HelperText role="status" className="wrap-anywhere">
            {progressText}
          </HelperText>
        )}
        <NativeSelect
          label="S3 bucket owner"
          options={S3_BUCKET_OWNER_OPTIONS}
          value={source.bucketOwner}
          onChange={bucketOwner => change({ bucketOwner })}
        />
        {source.bucketOwner === 'A different AWS account' && (
          <Input
            label="AWS account number"
            placeholder="123456789012"
            value={source.accountNumber}
            onChange={accountNumber => change({ accountNumber })}
            inputProps={{ ...PLAIN_TEXT, inputMode: 'numeric' }}
          />
        )}
        <div className="grid grid-cols-2 gap-3">
          <Choice
            label="Import file compression"
            hint="Choose the compression type that matches your source S3 data."
            options={S3_COMPRESSION_OPTIONS}
            value={source.compression}
            onChange={compression => change({ compression })}
          />
          <Choice
            label="Import file format"
            hint="Choose the file format that matches your Amazon S3 storage source."
            options={S3_FORMAT_OPTIONS}
            value={source.format}
            onChange={format => change({ format })}
          />
        </div>
        {warning && <Callout tone="warning">{warning}</Callout>}
      </div>
    </SectionCard>
  );
}

/**
 * The type parameter ties the value to the options, so onChange gives back one of the listed texts
 * and not just any string.
 */
interface ChoiceProps<Value extends string> {
  label: string;
  hint: string;
  options: readonly Value[];
  value: Value;
  onChange: (value: Value) => void;
}

/**
 * Wraps a select in a form field to give it a hint. What is left in select, namely options, value
 * and onChange, goes to the select unchanged.
 */
function Choice<Value extends string>({ label, hint, ...select }: ChoiceProps<Value>) {
  // Links the label to its select. Each use gets its own id, so the two choices side by side do
  // not clash.
  const id = useId();
  return (
    <FormField label={label} htmlFor={id} hint={hint}>
      <NativeSelect id={id} {...select} />
    </FormField>
  );
}
