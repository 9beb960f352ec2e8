import type { S3ConversionSummary } from '../../../../shared/protocol/transfer';
import { contentOfS3Key, S3_FORMAT_LABELS } from '../../../../shared/text/s3Objects';
import { detectedFormatLabel, needsConversion } from './conversionTexts';
import { type ImportSource, parseS3Url } from './importSource';

/** Why the import will probably fail as it is set up; nothing when it looks right. */
export function s3ImportHint(source: ImportSource, found?: S3ConversionSummary): string | undefined {
  const { format, compression } = source;
  const detected = found?.detectedFormat;
  if (needsConversion(detected)) {
    if (source.isConverted) return undefined;
    // Objects that could not all be read are not offered for conversion.
    const advice = found?.error
      ? 'Check their format again once they can all be read.'
      : 'Enable "Convert to DynamoDB JSON in S3 before import".';
    return `The files are ${detectedFormatLabel(detected)}, which DynamoDB cannot import directly. ${advice}`;
  }
  if (detected === 'dynamodb-json' && format !== 'DynamoDB JSON') {
    return `The files were detected as DynamoDB JSON but the import format is ${format}.`;
  }
  const named = contentOfS3Key(prefixOf(source.url));
  const namedFormat = named.format && S3_FORMAT_LABELS[named.format];
  if (namedFormat && namedFormat !== format) {
    return `The S3 key ends in a ${namedFormat} extension but the import format is ${format}.`;
  }
  if (named.compression && named.compression !== compression) {
    return `The S3 key looks ${named.compression}-compressed but the compression is "${compression}".`;
  }
  return undefined;
}

function prefixOf(url: string): string {
  try {
    return parseS3Url(url).prefix;
  } catch {
    // There is nothing to warn of yet: the user is still typing.
    return '';
  }
}
