/** A section as it stands in the file; the same name may come again. */
export interface IniSection {
  name: string;
  /** In file order, with keys in lower case. Settings that are grouped under another one are left out. */
  entries: [key: string, value: string][];
}

export interface IniText {
  sections: IniSection[];
  /** Whether there is nothing but blank lines and comments. */
  isEmpty: boolean;
  /** The first line that cannot be read, counted from 1, and what is wrong with it, without its contents. */
  malformed?: { line: number; context: string };
}

/** Whatever follows the name is ignored, but a further bracket may belong to it. */
const HEADER = /^\[([^\]]+)\](?:[^[\]]*|\s*[#;].*)$/;
const ENTRY = /^(\s*)([^\s=:[][^=:]*?)\s*[=:](.*)$/;

const SETTING = /^\s*[a-z]\w*\s*[=:]/;

interface LastEntry {
  entry: IniSection['entries'][number];
  indentation: number;
  /** Whether the lines that stand further in are settings of a group. */
  isGroup: boolean;
}

/** Reads a file of the AWS tools as far as it can be read. */
export function parseIni(text: string): IniText {
  const ini: IniText = { sections: [], isEmpty: true };
  let section: IniSection | undefined;
  let last: LastEntry | undefined;
  for (const [index, line] of text
    .replace(/^\uFEFF/, '')
    .split(/\r?\n/)
    .entries()) {
    const trimmed = line.trim();
    if (!trimmed || /^[#;]/.test(trimmed)) continue;
    ini.isEmpty = false;
    const name = HEADER.exec(trimmed)?.[1]?.trim();
    const [, indentation = '', key = '', value = ''] = ENTRY.exec(line) ?? [];
    if (name) {
      section = { name, entries: [] };
      ini.sections.push(section);
      last = undefined;
    } else if (last && belongsTo(last, line)) {
      if (!last.isGroup) last.entry[1] += ` ${toValue(last.entry[0], line)}`;
    } else if (key && section) {
      const entry: IniSection['entries'][number] = [key.toLowerCase(), toValue(key, value)];
      section.entries.push(entry);
      last = { entry, indentation: indentation.length, isGroup: value.trim() === '' };
    } else {
      ini.malformed ??= { line: index + 1, context: contextOf(trimmed) };
      // What follows a broken header belongs to no section that is known, least of all to the one before.
      if (trimmed.startsWith('[')) {
        section = undefined;
        last = undefined;
      }
    }
  }
  return ini;
}

/** Whether a line goes on with the entry: it stands further in, and does not look like a setting of its own. */
function belongsTo({ indentation, isGroup }: LastEntry, line: string): boolean {
  return line.search(/\S/) > indentation && (isGroup || !SETTING.test(line));
}

export function withoutQuotes(text: string): string {
  return text.replace(/^(["'])(.*)\1$/, '$2');
}

/** Comments may follow a value, except a command: there both signs belong to the shell. */
function toValue(key: string, text: string): string {
  return (key === 'credential_process' ? text : text.replace(/(^|\s)[#;].*$/, '')).trim();
}

const KNOWN_KEYS = new Set([
  'aws_access_key_id',
  'aws_secret_access_key',
  'aws_session_token',
  'credential_process',
  'default_region',
  'dynamodb_endpoint_url',
  'sorvanta_endpoint_url',
  'sorvanta_skip',
  'mfa_serial',
  'output',
  'region',
  'role_arn',
  'role_session_name',
  'source_profile',
  'sso_account_id',
  'sso_region',
  'sso_registration_scopes',
  'sso_role_name',
  'sso_session',
  'sso_start_url',
]);

function contextOf(line: string): string {
  if (line.startsWith('[')) return 'Invalid section header (contents redacted)';
  const [word = ''] = /^[a-z][\w.-]*/i.exec(line) ?? [];
  return KNOWN_KEYS.has(word.toLowerCase()) ? `${word} = <redacted>` : 'Unrecognized entry (contents redacted)';
}
