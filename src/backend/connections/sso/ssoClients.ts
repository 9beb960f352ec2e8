import { ssoClient, ssoOidcClient } from '../awsClients';

/** How single sign-on reaches AWS and the user. Whoever hosts the backend sets `openExternal`. */
export const ssoClients = {
  createSsoClient: (region: string) => ssoClient(unsigned(region)),
  createOidcClient: (region: string) => ssoOidcClient(unsigned(region)),
  /** Opens a page in the user's browser. */
  openExternal: async (_url: string): Promise<void> => {
    throw new Error('No browser opener configured');
  },
};

/** Requests for a sign-in carry no signature, so that one client serves all profiles. */
function unsigned(region: string) {
  return { profile: '', region, connectTimeoutMs: 2_000, timeoutMs: 10_000 };
}
