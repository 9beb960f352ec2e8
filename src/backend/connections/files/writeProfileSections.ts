import { appendFileSync, closeSync, fstatSync, ftruncateSync, mkdirSync, openSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { AwsFileKind } from '../../../shared/protocol/connections';
import type { AwsFilePath, AwsFilePaths } from './awsFilePaths';
import { checkNewSections } from './checkNewSections';

/** The text for each file; blank ones count as none. */
export type ProfileSections = Partial<Record<AwsFileKind, string | undefined>>;

interface Addition {
  kind: AwsFileKind;
  file: AwsFilePath;
  text: string;
}

/**
 * Appends new profiles to the AWS files and gives what was written where. Everything that stands in the files stays as
 * it is. Fails without a change when other tools could no longer read the files, or would read another profile
 * differently. Nothing else of this process runs in between.
 */
export function writeProfileSections(sections: ProfileSections, paths: AwsFilePaths) {
  const additions = additionsOf(sections, paths);
  if (additions.length === 0) throw new Error('The profile has nothing to write.');
  checkNewSections(additions, paths);
  appendAll(additions);
  return additions.map(({ kind, file }) => ({ kind, path: file.actualPath }));
}

function additionsOf(sections: ProfileSections, paths: AwsFilePaths): Addition[] {
  const additionTo = (kind: AwsFileKind): Addition => {
    return { kind, file: paths[kind], text: sections[kind]?.trim() ?? '' };
  };
  const credentials = additionTo('credentials');
  const config = additionTo('config');
  if (credentials.text && config.text && config.file.actualPath === credentials.file.actualPath) {
    // In a file that serves as both, a second section would be a second profile, or the first one again.
    return [{ ...credentials, text: `${credentials.text}\n${config.text.replace(/^\[.*\]\s*/, '')}` }];
  }
  return [credentials, config].filter(({ text }) => text !== '');
}

/** Opens every file before it writes to the first, and takes all back when a write fails. */
function appendAll(additions: readonly Addition[]): void {
  const opened: { descriptor: number; length: number }[] = [];
  try {
    const writes = additions.map(({ file: { actualPath }, text }) => {
      mkdirSync(dirname(actualPath), { recursive: true, mode: 0o700 });
      const descriptor = openSync(actualPath, 'a', 0o600);
      opened.push({ descriptor, length: fstatSync(descriptor).size });
      return { descriptor, text: `${separatorAfter(readFileSync(actualPath, 'utf8'))}${text}\n` };
    });
    for (const { descriptor, text } of writes) appendFileSync(descriptor, text);
  } catch (error) {
    for (const { descriptor, length } of opened) ftruncateSync(descriptor, length);
    throw error;
  } finally {
    for (const { descriptor } of opened) closeSync(descriptor);
  }
}

function separatorAfter(existing: string): string {
  if (existing === '') return '';
  return existing.endsWith('\n') ? '\n' : '\n\n';
}
