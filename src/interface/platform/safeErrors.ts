import type { ProfileLoadErrorRecord } from '../../shared/protocol/connections';
import { readMember } from '../../shared/text/causes';
import { failureKindOf } from '../../shared/text/failureKind';
import { platform } from '.';
import { redactForPage } from './redactForPage';

export { formatSafeDiagnostics } from './formatSafeDiagnostics';

export function isProfileLoadErrorRecord(value: unknown): value is ProfileLoadErrorRecord {
  return (
    readMember(value, 'kind') === 'SorvantaProfileLoadError' &&
    readMember(value, 'version') === 1 &&
    typeof readMember(value, 'message') === 'string' &&
    typeof readMember(value, 'code') === 'string'
  );
}

/** What to tell the user about any error, a text included, without secrets. */
export function safeErrorMessage(error: unknown, fallback = 'Sorvanta could not complete the request.'): string {
  const message = typeof error === 'string' ? error : readMember(error, 'message');
  return (typeof message === 'string' && redactForPage(message)) || fallback;
}

/** What the user can do about the error, when it says so. */
export function safeErrorHint(error: unknown): string | undefined {
  const hint = readMember(error, 'hint');
  return typeof hint === 'string' && hint ? redactForPage(hint) : undefined;
}

/** Why it happened, where the message leaves that open: a wrong code, a browser that cannot be opened. */
export function safeErrorCause(error: unknown): string | undefined {
  // Their hints only say what to do.
  return isRegionDisabledError(error) ? undefined : safeErrorHint(error);
}

/** Whether authenticating again may help. */
export function isCredentialError(error: unknown): boolean {
  return failureKindOf(error) === 'signed-out';
}

export function isRegionDisabledError(error: unknown): boolean {
  const code = readMember(error, 'code');
  return code === 'AWS_REGION_DISABLED' || code === 'AWS_STS_REGION_DISABLED';
}

/** One message for an error that occurred in each of the regions. */
export function summarizeRegionError(error: unknown, regions: readonly string[], profile?: string): string {
  const message = safeErrorMessage(error);
  if (regions.length < 2) return message;
  const count = regions.length;
  const forProfile = profile ? ` for ${redactForPage(profile)}` : '';
  switch (readMember(error, 'code')) {
    case 'AWS_REGION_DISABLED':
      return `${count} AWS regions are not enabled${forProfile}. Enable them in the AWS account or exclude them in Settings.`;
    case 'AWS_STS_REGION_DISABLED':
      return `AWS STS is not activated in ${count} regions${forProfile}. Activate it under IAM > Account settings > STS regional endpoints, or exclude these regions in Settings.`;
    default:
      return withRegionCount(message, readMember(error, 'region'), count);
  }
}

function withRegionCount(message: string, region: unknown, count: number): string {
  if (typeof region !== 'string' || !region) return message;
  return message.replaceAll(`region ${region}`, `${count} regions`).replaceAll(region, `${count} regions`);
}

export function copyToClipboard(text: string): Promise<void> {
  return platform.clipboard.writeText(text);
}
