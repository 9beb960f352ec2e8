import { safeErrorCause, safeErrorMessage } from '../../../platform/safeErrors';
import { notifyError, notifyWarning } from '../../../state/Notifications';
import { summarizeRegionList as summarizeNames } from '../../sidebar/errors/regionTexts';

/** Milliseconds for which a notice about several profiles waits for more of them. It stands on the screen that long. */
const GROUP_TIME = 8_000;

interface Group {
  names: Set<string>;
  changedAt: number;
}

/** The profiles to which the same thing happened, by what that is. */
const groups = new Map<string, Group>();

/** Says why something failed for the profile; the same cause in many profiles is one notice. */
export function notifyProfileFailure(work: 'load' | 'authenticate', name: string, error: unknown): void {
  const cause = safeErrorCause(error) ?? safeErrorMessage(error);
  const subject = `${work}: ${cause.replaceAll(name, '')}`;
  const names = joinGroup(subject, name);
  const details = () => ({ type: 'SHOW_MODAL' as const, data: { error } });
  if (names.length === 1) notifyError(cause, `Failed to ${work} profile ${name}`, details, subject);
  else {
    const text = `${speakOfMany(cause, name)} (${summarizeNames(names, 3).text})`;
    notifyError(text, `Failed to ${work} ${names.length} profiles`, details, subject);
  }
}

/** Says that the session of the profile ended, and what comes next. */
export function notifySessionEnd(name: string, nextStep: string): void {
  const names = joinGroup(nextStep, name);
  const [whose, have] =
    names.length === 1 ? [`session for profile ${name}`, 'has'] : [`sessions of ${names.length} profiles`, 'have'];
  notifyWarning(
    `The ${whose} ${have} expired. ${nextStep} to continue; your open tabs and pending edits are kept.`,
    nextStep,
  );
}

function joinGroup(subject: string, name: string): string[] {
  const known = groups.get(subject);
  const isRecent = known && Date.now() - known.changedAt < GROUP_TIME;
  const names = new Set([...(isRecent ? known.names : []), name]);
  groups.set(subject, { names, changedAt: Date.now() });
  return [...names];
}

/** The text without the name of the profile, except in a command to copy. */
function speakOfMany(text: string, name: string): string {
  const escaped = name.replace(/[^\w\s]/g, '\\$&');
  const mention = new RegExp(`(?<!--|--profile |[\\w-])(?:profile )?"?${escaped}"?(?![\\w-])`, 'g');
  return text.replace(mention, 'these profiles');
}
