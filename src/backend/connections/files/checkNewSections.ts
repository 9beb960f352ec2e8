import type { AwsFileKind } from '../../../shared/protocol/connections';
import type { AwsFilePaths } from './awsFilePaths';
import { type IniSection, parseIni } from './parseIni';
import { readAwsFile } from './readAwsFile';
import { profileNameOf } from './sectionNames';

/**
 * Fails when a text must not be appended to the AWS files. Many tools refuse a whole file for one line that they cannot
 * read and for one name that comes twice. A name that only the other file knows counts too: what the files say about
 * one name is read as one profile.
 */
export function checkNewSections(additions: readonly { kind: AwsFileKind; text: string }[], paths: AwsFilePaths): void {
  const existing = (['config', 'credentials'] as const).map(kind => existingNames(kind, paths));
  for (const { kind, text } of additions) {
    if (kind === 'credentials' && /^\[\s*profile\s/im.test(text)) {
      throw new Error('Credentials file sections must be named [name], not [profile name].');
    }
    const names = readSections(text).map(section => identityOf(section, kind));
    for (const [index, name] of names.entries()) {
      const owner = names.indexOf(name) < index ? 'the new text' : existing.find(file => file.names.has(name))?.path;
      if (owner) throw new Error(`A profile named ${name} already exists in ${owner}.`);
    }
  }
}

function existingNames(kind: AwsFileKind, paths: AwsFilePaths): { path: string; names: Set<string> } {
  const { record, sections } = readAwsFile(kind, paths[kind]);
  if (record.status === 'unreadable') throw new Error(`${record.path} cannot be read.`);
  return { path: record.path, names: new Set(sections.map(section => identityOf(section, kind))) };
}

/** The same for every spelling of a profile's header. */
function identityOf({ name }: IniSection, kind: AwsFileKind): string {
  return profileNameOf(name, kind) ?? name;
}

function readSections(text: string): IniSection[] {
  const { sections, malformed } = parseIni(text);
  if (malformed) throw new Error(`Line ${malformed.line} of the new profile is malformed: ${malformed.context}.`);
  for (const { name, entries } of sections) {
    const keys = new Set(entries.map(([key]) => key));
    if (/[[\p{Cc}]/u.test(name)) throw new Error('A profile name cannot hold brackets or control characters.');
    if (keys.size < entries.length) throw new Error(`Profile ${name} has a setting twice.`);
  }
  return sections;
}
