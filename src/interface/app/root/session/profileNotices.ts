import { safeErrorCause, safeErrorMessage } from '../../../platform/safeErrors';
import { notifyError, notifyWarning, withdrawNotice } from '../../../state/Notifications';
import { summarizeRegionList as summarizeNames } from '../../sidebar/errors/regionTexts';

/** Milliseconds for which a notice about several profiles waits for more of them. It stands on the screen that long. */
const GROUP_TIME = 8_000;

interface Group {
  kind: 'error' | 'warning';
  names: ReadonlySet<string>;
  causes: ReadonlySet<string>;
  changedAt: number;
}

const expiryOf = (name: string) => `expired session of ${name}`;

/** The profiles that one notice tells of, by its subject. */
const groups = new Map<string, Group>();

/**
 * Says why something failed for the profile; the same cause in many profiles is one notice. So are all profiles that
 * fail to load together, for whatever causes: each says its own when it is chosen.
 */
export function notifyProfileFailure(work: 'load' | 'authenticate', name: string, error: unknown): void {
  const cause = safeErrorCause(error) ?? safeErrorMessage(error);
  const commonCause = speakOfMany(cause, name);
  const comparable = commonCause.replaceAll(`--profile ${name}`, '');
  const subject = work === 'load' ? work : `${work}: ${comparable}`;
  const { names, causes } = joinGroup(subject, { kind: 'error', name, cause: comparable });
  const details = () => ({ type: 'SHOW_MODAL' as const, data: { error } });
  if (names.size === 1) {
    notifyError(cause, `Failed to ${work} profile ${name}`, details, subject);
    return;
  }
  const title = `Failed to ${work} ${names.size} profiles`;
  const list = summarizeNames([...names], 3).text;
  if (causes.size === 1) notifyError(`${commonCause} (${list})`, title, details, subject);
  else notifyError(`Choose one in the list of profiles to see why: ${list}.`, title, undefined, subject);
}

/** Takes back what was said of a profile that works now, together with others as soon as all of them do. */
export function withdrawProfileNotices(name: string): void {
  withdrawNotice('error', expiryOf(name));
  for (const [subject, group] of groups) {
    if (!group.names.has(name)) continue;
    const names = new Set([...group.names].filter(other => other !== name));
    groups.set(subject, { ...group, names });
    if (names.size > 0) continue;
    withdrawNotice(group.kind, subject);
    groups.delete(subject);
  }
}

/** Takes back why profiles failed. Each of them says it again where it is chosen, and needs the room for it. */
export function withdrawProfileFailures(): void {
  for (const [subject, { kind }] of groups) if (kind === 'error') withdrawNotice(kind, subject);
}

/** Says that a request failed for want of a session. Several failures give the same notice. */
export function notifyExpiredSession(name: string, error: unknown): void {
  const advice = `Renew the credentials of profile ${name}, then try again.`;
  notifyError(advice, 'Your session has expired.', () => ({ type: 'SHOW_MODAL', data: { error } }), expiryOf(name));
}

/** Says that the session of the profile ended, and what comes next. */
export function notifySessionEnd(name: string, nextStep: string): void {
  const { size } = joinGroup(nextStep, { kind: 'warning', name }).names;
  const [whose, have] = size === 1 ? [`session for profile ${name}`, 'has'] : [`sessions of ${size} profiles`, 'have'];
  notifyWarning(
    `The ${whose} ${have} expired. ${nextStep} to continue; your open tabs and pending edits are kept.`,
    nextStep,
  );
}

interface Member {
  kind: Group['kind'];
  name: string;
  cause?: string;
}

function joinGroup(subject: string, { kind, name, cause = '' }: Member): Group {
  const known = groups.get(subject);
  const earlier = known && Date.now() - known.changedAt < GROUP_TIME ? known : undefined;
  const group = {
    kind,
    names: new Set([...(earlier?.names ?? []), name]),
    causes: new Set([...(earlier?.causes ?? []), cause]),
    changedAt: Date.now(),
  };
  groups.set(subject, group);
  return group;
}

/**
 * The text without the name of the profile, except in a command to copy. Only what stands behind "for" or "profile" is
 * the name: a profile may be called "expired".
 */
function speakOfMany(text: string, name: string): string {
  const escaped = name.replace(/[^\w\s]/g, '\\$&');
  const mention = new RegExp(`(?:(?<!--)\\bprofile |(?<=\\bfor ))"?${escaped}"?(?![\\w-])`, 'gi');
  return text.replace(mention, 'these profiles');
}
