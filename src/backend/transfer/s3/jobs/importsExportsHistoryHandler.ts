/*
 * Collects the imports and exports of a profile from its Regions and sends them in one result.
 * Each Region is asked on its own and both of its lists are fetched independently, so a refusal
 * costs only the list concerned. Failures are reported twice: on the Region that they belong to,
 * and in a flat list for the whole answer. Only a failure outside these listings, such as an
 * unknown profile, sets the error of the result itself.
 */
import type { Listener, SendFunction } from '../../../../shared/protocol/messaging';
import type { ImportsExportsResult, RegionJobs } from '../../../../shared/protocol/transfer';
import { refreshCredentialsWithTimeout } from '../../../connections/refreshCredentialsWithTimeout';
import { splitOptInRegions } from '../../../connections/regions/enabledRegions';
import type { ProfileStore } from '../../../connections/store/ProfileStore';
import type { AwsProfile } from '../../../connections/types';
import { serveRequest } from '../../../tables/requests/serveRequest';
import { jobClient } from '../jobClient';
import { jobErrorText } from '../jobErrorText';
import { listAllExports, listAllImports } from './listJobs';

type Jobs = Pick<ImportsExportsResult, 'regions' | 'errors'>;

/** Lists what has been moved between tables and S3 in all regions of a profile. What fails is said beside the rest. */
export function importsExportsHistoryHandler(
  send: SendFunction,
  store: Pick<ProfileStore, 'profiles' | 'getProfileByPath'>,
): Listener<'IMPORTS_EXPORTS_REQUEST'> {
  const serve = serveRequest('IMPORTS_EXPORTS_REQUEST', {
    accepts: { tablePath: 'text', requestId: 'text', key: 'text?' },
    echo: ({ requestId, tablePath: path, key }) => ({ requestId, path, key }),
    run: async ({ tablePath }) => {
      // The path may be the name of a profile or lead to something within one. The name is tried
      // first.
      const profile = store.profiles.get(tablePath) ?? store.getProfileByPath(tablePath);
      if (!profile) throw new Error(`Profile ${tablePath} was not found.`);
      return listJobsOf(profile);
    },
    // Keeps the shape of a normal result, with empty Regions, so that a receiver can read both
    // lists without checking for an error first.
    fail: failure => {
      const error = jobErrorText(failure, 'Failed to list the imports and exports.');
      return { regions: [], errors: [{ message: error }], error };
    },
  });
  return async (event, request) => send('IMPORTS_EXPORTS_RESULT', await serve(event, request));
}

async function listJobsOf(profile: AwsProfile): Promise<Jobs> {
  // Regions that are switched off in the profile are left out entirely, also from the errors.
  const regions = profile.regions.filter(({ disabled }) => !disabled).map(({ name }) => name);
  try {
    await refreshCredentialsWithTimeout(profile.credentials);
  } catch (failure) {
    const message = jobErrorText(failure, `Could not refresh AWS credentials for profile ${profile.name}.`);
    // Without credentials no Region can be asked, so each one is shown empty with the same message
    // instead of the whole request failing.
    return {
      regions: regions.map(region => ({ ...noJobs(region), error: message })),
      errors: regions.map(region => ({ region, message })),
    };
  }
  // Those that the account has not enabled answer as if its keys were wrong.
  const { scan } = await splitOptInRegions(profile, regions);
  // The Regions are asked at the same time, but the answers keep the order of the list. A refused
  // listing does not reject here, since it is already part of its Region's answer.
  const answers = await Promise.all(scan.map(region => listJobsIn(profile, region)));
  return { regions: answers.map(({ jobs }) => jobs), errors: answers.flatMap(({ errors }) => errors) };
}

/**
 * Creates new lists on each call, so that no two Regions share them.
 */
const noJobs = (region: string): RegionJobs => ({ region, imports: { ImportSummaryList: [] }, exports: [] });

async function listJobsIn(profile: AwsProfile, region: string): Promise<{ jobs: RegionJobs; errors: Jobs['errors'] }> {
  const client = jobClient(profile, region);
  const jobs = noJobs(region);
  // Waits for both lists even when one fails, so the other is still shown.
  const [exports, imports] = await Promise.allSettled([listAllExports(client), listAllImports(client)]);
  const failures: { list: string; message: string }[] = [];
  if (exports.status === 'fulfilled') jobs.exports = exports.value;
  else
    failures.push({ list: 'Exports', message: jobErrorText(exports.reason, `Failed to list exports in ${region}.`) });
  if (imports.status === 'fulfilled') jobs.imports = imports.value;
  else
    failures.push({ list: 'Imports', message: jobErrorText(imports.reason, `Failed to list imports in ${region}.`) });
  // Here the text names the list, as in "Imports: AccessDeniedException: No.". The flat errors
  // below carry the message without that name, and a Region where both lists fail has two entries
  // there.
  if (failures.length > 0) jobs.error = failures.map(({ list, message }) => `${list}: ${message}`).join('; ');
  return { jobs, errors: failures.map(({ message }) => ({ region, message })) };
}
