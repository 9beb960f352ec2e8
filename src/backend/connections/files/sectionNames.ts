import type { AwsFileKind } from '../../../shared/protocol/connections';
import { withoutQuotes } from './parseIni';

/** Nothing when the section is no single sign-on session. */
export function ssoSessionNameOf(section: string): string | undefined {
  return /^sso-session\s+(.+)$/i.exec(section)?.[1];
}

/** The profile that a section is about, as the AWS tools see it; nothing for a section about something else. */
export function profileNameOf(section: string, kind: AwsFileKind): string | undefined {
  if (kind === 'credentials' || section === 'default') return section;
  const name = /^profile\s+(.+)$/.exec(section)?.[1];
  // The AWS tools quote names that hold blanks.
  return name && withoutQuotes(name);
}
