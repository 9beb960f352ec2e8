/*
 * Turns what the profile search found into one diagnostic for the user. factsOf fills in defaults
 * and derived values, the first entry of DISCOVERY_FINDINGS that applies to those facts supplies
 * the code and texts, and discoveryDetailLines adds the plain facts. Texts that depend on the
 * facts are functions and are called here.
 */
import type { ProfileDiscoveryDiagnostic } from '../../../shared/protocol/connections';
import { discoveryDetailLines } from './discoveryDetails';
import { DISCOVERY_FINDINGS, type DiscoveryFacts } from './discoveryFindings';
import type { ProfileDiscoveryContext } from './ProfileDiscoveryContext';

/**
 * Used for findings that name no page of their own.
 */
const FILES_DOCS_URL = 'https://docs.aws.amazon.com/cli/latest/userguide/cli-configure-files.html';

/** Tells the user why the search found what it found, and what to do next. */
export function buildProfileDiscoveryDiagnostic(context: ProfileDiscoveryContext): ProfileDiscoveryDiagnostic {
  const { files, paths, profiles, ssoSessionCount, localReachable, offline } = context;
  const facts = factsOf(context);
  // The assertion holds because the last finding applies to any facts. Without such an entry this
  // would fail while destructuring undefined.
  const { code, severity, title, summary, nextAction, command, docsUrl } = DISCOVERY_FINDINGS.find(finding =>
    finding.applies(facts),
  )!;
  return {
    version: 1,
    files,
    awsDirectory: paths.awsDirectory,
    detectedProfiles: profiles.map(({ name }) => name),
    eligibleProfiles: facts.eligibleProfiles,
    excludedProfiles: profiles.filter(({ excluded }) => excluded).map(({ name }) => name),
    ssoSessionCount,
    localDynamodb: { port: facts.localPort, reachable: localReachable },
    offline,
    details: discoveryDetailLines(facts),
    code,
    severity,
    title,
    summary: summary(facts),
    nextAction,
    command: command?.(facts),
    docsUrl: docsUrl ?? FILES_DOCS_URL,
  };
}

function factsOf(context: ProfileDiscoveryContext): DiscoveryFacts {
  // The order counts: the config file's record comes first, the credentials file's second.
  const {
    files: [config, credentials],
    profiles,
    localPort = 8000,
  } = context;
  // The context is spread first so that the values below win. Otherwise an undefined localPort
  // would overwrite the default of 8000.
  return {
    ...context,
    config,
    credentials,
    localPort,
    eligibleProfiles: profiles.filter(({ excluded }) => !excluded).map(({ name }) => name),
    hasNoProfiles: profiles.length === 0,
  };
}
