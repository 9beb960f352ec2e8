/** How the names of profiles begin that stand for a local database. Its address follows. */
export const LOCAL_PROFILE = 'Local DynamoDB — ';

/** The address of the database that such a profile stands for; nothing for profiles of AWS. */
export function localEndpointFromProfileName(profileName: string): string | undefined {
  if (!profileName.startsWith(LOCAL_PROFILE)) return undefined;
  const endpoint = profileName.slice(LOCAL_PROFILE.length).trim();
  return /^https?:\/\//i.test(endpoint) ? endpoint : undefined;
}
