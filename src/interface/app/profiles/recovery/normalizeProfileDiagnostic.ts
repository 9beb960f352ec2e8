import {
  type AwsFileRecord,
  PROFILE_DIAGNOSTIC_CODES,
  type ProfileDiscoveryDiagnostic,
} from '../../../../shared/protocol/connections';
import { isRecord } from '../../../../shared/values/isRecord';
import { textsOf } from '../textsOf';
import { redactDiagnosticText } from './redactDiagnosticText';

const UNREADABLE = { details: ['The diagnostic payload was missing or malformed.'] };
const NO_PATH = 'Path not reported';
const DOCS_SITE = 'https://docs.aws.amazon.com/';
const FILE_STATUSES = ['missing', 'empty', 'unreadable', 'malformed', 'readable'] as const;

/** A diagnostic that can be shown and copied whatever was received: complete, of limited size and without secrets. */
export function normalizeProfileDiagnostic(received: unknown): ProfileDiscoveryDiagnostic {
  const facts: Record<string, unknown> = isRecord(received) ? received : UNREADABLE;
  const { code, severity, title, summary, nextAction, command, docsUrl, awsDirectory, ssoSessionCount } = facts;
  return {
    version: 1,
    code: oneOf(PROFILE_DIAGNOSTIC_CODES, code) ?? 'unexpected_error',
    severity: oneOf(['info', 'warning'], severity) ?? 'error',
    title: redactDiagnosticText(title, 'Profile setup needs attention', 160),
    summary: redactDiagnosticText(summary, 'Sorvanta received an invalid profile discovery result.'),
    nextAction: redactDiagnosticText(
      nextAction,
      'Retry profile discovery. If it still fails, choose the AWS files manually.',
    ),
    command: typeof command === 'string' ? redactDiagnosticText(command, '', 500) : undefined,
    docsUrl: typeof docsUrl === 'string' && docsUrl.startsWith(DOCS_SITE) ? docsUrl : undefined,
    files: Array.isArray(facts.files) ? facts.files.filter(isRecord).slice(0, 2).map(normalizeFile) : [],
    awsDirectory: redactDiagnosticText(awsDirectory, NO_PATH, 1000),
    detectedProfiles: redactTexts(facts.detectedProfiles),
    eligibleProfiles: redactTexts(facts.eligibleProfiles),
    excludedProfiles: redactTexts(facts.excludedProfiles),
    ssoSessionCount: Math.max(0, integerOf(ssoSessionCount) ?? 0),
    localDynamodb: normalizeLocalDatabase(facts.localDynamodb),
    offline: facts.offline === true,
    details: redactTexts(facts.details).slice(0, 20),
  };
}

function normalizeFile({ kind, path, source, status, line, context }: Record<string, unknown>): AwsFileRecord {
  const lineNumber = integerOf(line) ?? 0;
  return {
    kind: oneOf(['credentials'], kind) ?? 'config',
    path: redactDiagnosticText(path, NO_PATH, 1000),
    source: oneOf(['custom', 'environment'], source) ?? 'default',
    status: oneOf(FILE_STATUSES, status) ?? 'unreadable',
    line: lineNumber > 0 ? Math.min(lineNumber, 1_000_000) : undefined,
    context: context === undefined ? undefined : redactDiagnosticText(context, 'Contents redacted', 240),
  };
}

function normalizeLocalDatabase(received: unknown): ProfileDiscoveryDiagnostic['localDynamodb'] {
  const { port, reachable }: Record<string, unknown> = isRecord(received) ? received : {};
  const number = integerOf(port) ?? -1;
  return { port: number >= 0 && number <= 65_535 ? number : 8000, reachable: reachable === true };
}

function redactTexts(value: unknown): string[] {
  return textsOf(value)
    .slice(0, 100)
    .map(text => redactDiagnosticText(text, '', 240));
}

function oneOf<T extends string>(options: readonly T[], value: unknown): T | undefined {
  return options.find(option => option === value);
}

function integerOf(value: unknown): number | undefined {
  return Number.isSafeInteger(value) ? Number(value) : undefined;
}
