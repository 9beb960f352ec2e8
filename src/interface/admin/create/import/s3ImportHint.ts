import type { S3ItemFormat } from '../../../../shared/protocol/transfer';
import { contentOfS3Key, S3_FORMAT_LABELS } from '../../../../shared/text/s3Objects';
import { detectedFormatLabel, needsConversion } from './conversionTexts';
import { type ImportSource, parseS3Url } from './importSource';

/** Why the import will probably fail as it is set up; nothing when it looks right. */
export function s3ImportHint(source: ImportSource, detected: S3ItemFormat | undefined): string | undefined {
  const { format, compression } = source;
  if (needsConversion(detected)) {
    if (source.isConverted) return undefined;
    return `The files are ${detectedFormatLabel(detected)}, which DynamoDB cannot import directly. Enable "Convert to DynamoDB JSON in S3 before import".`;
  }
  if (detected === 'dynamodb-json' && format !== 'DynamoDB JSON') {
    return `The files were detected as DynamoDB JSON but the import format is ${format}.`;
  }
  const found = contentOfS3Key(prefixOf(source.url));
  const foundFormat = found.format && S3_FORMAT_LABELS[found.format];
  if (foundFormat && foundFormat !== format) {
    return `The S3 key ends in a ${foundFormat} extension but the import format is ${format}.`;
  }
  if (found.compression && found.compression !== compression) {
    return `The S3 key looks ${found.compression}-compressed but the compression is "${compression}".`;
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
