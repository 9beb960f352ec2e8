import { membersOf, textOf } from '../foreignData';
import type { ProfileSections } from './writeProfileSections';

/** What an ADD_PROFILE message wants to be written; older ones carry a single text for both files. */
export function profileSectionsOf(payload: unknown): ProfileSections {
  const { credentials, config, data, name, type, region } = membersOf(payload);
  if (typeof credentials === 'string' || typeof config === 'string') {
    return { credentials: textOf(credentials), config: textOf(config) };
  }
  const text = textOf(data)?.trim();
  if (!text) return {};
  if (type === 'sso' || type === 'credential_process') return { config: text };
  const profile = textOf(name)?.trim();
  if (!profile) return { credentials: text };
  const header = profile === 'default' ? '[default]' : `[profile ${profile}]`;
  return {
    credentials: text.replace(/^\[\s*profile\s+([^\]]*?)\s*\]/i, '[$1]'),
    config: textOf(region) && `${header}\nregion=${region}`,
  };
}
