const AWS_HOST = /(?:^|\.)amazonaws\.com(?:\.cn)?$/i;

/** Whether a profile with this endpoint works with AWS itself, where everything around the tables exists too. */
export function isAwsEndpoint(endpoint: string | undefined): boolean {
  if (!endpoint) return true;
  const address = endpoint.includes('://') ? endpoint : `https://${endpoint}`;
  return AWS_HOST.test(URL.canParse(address) ? new URL(address).hostname : endpoint);
}
