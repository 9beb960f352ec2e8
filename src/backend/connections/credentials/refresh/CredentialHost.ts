import type { SendFunction } from '../../../../shared/protocol/messaging';
import type { CaSource } from '../../httpsTrust';
import type { RefreshOutcome } from '../../types';

/** What calls of AWS need from the store that holds the profiles. */
export interface CredentialHost {
  /** Renews the profile's credentials without asking the user. */
  refreshProfileCredentials(profileName: string): Promise<RefreshOutcome>;
  emit: SendFunction;
  getUnreadableCaSources(): readonly CaSource[];
  /** Is told that AWS no longer knows a table that the profile shows. */
  onTableMissing(tablePath: string): void;
}

let installed: CredentialHost | undefined;

/** Installs the host of this backend. Returns the function that takes it away, unless another one took its place. */
export function setCredentialHost(host: CredentialHost): () => void {
  installed = host;
  return () => {
    if (installed === host) installed = undefined;
  };
}

export function getCredentialHost(): CredentialHost | undefined {
  return installed;
}
