/*
 * Turns form data into the text of INI sections, one for the credentials file and one for the
 * config file. Field names become keys by snake case, values are trimmed, and empty ones are
 * dropped. The preview takes the same path as the request, so both agree except for the masked
 * secret.
 */
import { type ProfileFormData, type ProfileKind, SECRET_FIELD } from './profileForms';

/** The sections that a new profile adds to the AWS files. One without settings is absent. */
export interface ProfileIniSections {
  credentials?: string;
  config?: string;
}

/**
 * Keys in snake case, as they are compared after the conversion.
 */
const CREDENTIALS_FILE_KEYS = ['aws_access_key_id', 'aws_secret_access_key', 'aws_session_token', 'mfa_serial'];

export function buildProfileIniSections(kind: ProfileKind, profileName = '', data: ProfileFormData = {}) {
  const name = profileName.trim();
  const settings = Object.entries(data)
    .filter(([field]) => field !== 'profileName')
    .map(([field, value = '']) => ({ key: snakeCase(field), value: value.trim() }))
    .filter(({ value }) => value !== '');
  // For the other two kinds every setting goes to the config file, even one whose key is listed
  // above.
  const isInCredentials = ({ key }: { key: string }) =>
    (kind === 'accessSecretKeyPair' || kind === 'mfa') && CREDENTIALS_FILE_KEYS.includes(key);
  const section = (header: string, lines: typeof settings) =>
    lines.length > 0 ? [`[${header}]`, ...lines.map(({ key, value }) => `${key}=${value}`)].join('\n') : undefined;

  const credentials = section(name, settings.filter(isInCredentials));
  // The config file puts 'profile ' before each name except default; the credentials file has the
  // bare name.
  const config = section(
    name === 'default' ? name : `profile ${name}`,
    settings.filter(setting => !isInCredentials(setting)),
  );
  const sections: ProfileIniSections = { ...(credentials && { credentials }), ...(config && { config }) };
  return sections;
}

/** What the user sees of the sections before they are written. The secret stays hidden. */
export function previewProfile(kind: ProfileKind, data: ProfileFormData): string {
  // Masked before the sections are built. A blank secret is left as it is, so that it gets no line
  // instead of dots.
  const shown = data[SECRET_FIELD]?.trim() ? { ...data, [SECRET_FIELD]: '••••••••' } : data;
  const { credentials, config } = buildProfileIniSections(kind, data.profileName, shown);
  const parts = [credentials && `# ~/.aws/credentials\n${credentials}`, config && `# ~/.aws/config\n${config}`];
  return `${parts.filter(Boolean).join('\n\n') || '# Fill in the form to preview the profile'}\n`;
}

/**
 * For example, awsAccessKeyId becomes aws_access_key_id.
 */
function snakeCase(field: string): string {
  return field.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`);
}
