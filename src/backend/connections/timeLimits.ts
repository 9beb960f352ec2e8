import { REGION_LOAD_TIMEOUT_MS } from '../../shared/protocol/timeLimits';

/*
 * How long the connections wait at most, in milliseconds, wherever several files must agree on it.
 */

/** For one answer of AWS while profiles load: a region that is silent must not hold up the others. */
export const AWS_ANSWER_TIMEOUT_MS = 2_500;

/** For one answer of a database that is not AWS's own while such databases are looked for. */
export const ENDPOINT_ANSWER_TIMEOUT_MS = 1_200;

/** For new credentials, before a task begins that should not begin without. */
export const CREDENTIAL_REFRESH_TIMEOUT_MS = 60_000;

export interface StoreTimeLimits {
  /** For the reload of one profile, and for the credentials of a source profile. */
  reload: number;
  /** For the tables of one region that somebody asked for. */
  region: number;
  /** For the load of all profiles. The user goes on with what is there by then, and the others follow. */
  opening: number;
  /** For profiles that are nearly as quick as the first one: they appear together with it. */
  grace: number;
}

export const STORE_TIME_LIMITS: StoreTimeLimits = {
  reload: 120_000,
  region: REGION_LOAD_TIMEOUT_MS,
  opening: 2_000,
  grace: 300,
};
