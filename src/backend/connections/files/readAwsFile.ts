import { readFileSync, statSync } from 'node:fs';
import type { AwsFileKind, AwsFileRecord } from '../../../shared/protocol/connections';
import type { AwsFilePath, AwsFilePaths } from './awsFilePaths';
import { type IniSection, type IniText, parseIni } from './parseIni';
import { ssoSessionNameOf } from './sectionNames';

export interface AwsFile {
  record: AwsFileRecord;
  /** All that could be read, also of a file that is malformed in places. */
  sections: IniSection[];
}

/** What was found at the places of both files, whatever profiles they hold. */
export interface AwsFileInspection {
  files: [config: AwsFileRecord, credentials: AwsFileRecord];
  ssoSessionCount: number;
}

/** Never fails: what is wrong with the file stands in its record. */
export function readAwsFile(kind: AwsFileKind, { actualPath, displayPath: path, source }: AwsFilePath): AwsFile {
  const text = readText(actualPath);
  if (typeof text !== 'string') return { record: { kind, path, source, ...text }, sections: [] };
  const ini = parseIni(text);
  return { record: { kind, path, source, status: statusOf(ini), ...ini.malformed }, sections: ini.sections };
}

export function inspectAwsFiles(paths: AwsFilePaths): AwsFileInspection {
  const config = readAwsFile('config', paths.config);
  const credentials = readAwsFile('credentials', paths.credentials);
  return {
    files: [config.record, credentials.record],
    ssoSessionCount: config.sections.filter(({ name }) => ssoSessionNameOf(name)).length,
  };
}

function statusOf({ isEmpty, malformed }: IniText): AwsFileRecord['status'] {
  if (malformed) return 'malformed';
  return isEmpty ? 'empty' : 'readable';
}

function readText(path: string): string | Pick<AwsFileRecord, 'status'> {
  try {
    const file = statSync(path);
    // A device or a pipe may have no end.
    return file.isFile() && file.mode & 0o444 ? readFileSync(path, 'utf8') : { status: 'unreadable' };
  } catch (error) {
    const isMissing = error instanceof Error && 'code' in error && /^(ENOENT|ENOTDIR)$/.test(String(error.code));
    return { status: isMissing ? 'missing' : 'unreadable' };
  }
}
