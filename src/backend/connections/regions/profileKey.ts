import type { AwsProfile } from '../types';

type EndpointProfile = Pick<AwsProfile, 'name' | 'id' | 'endpointUrl' | 'localEndpoint'>;

/** Whether the profile stands for a database that is not AWS's own. */
export function isEndpointProfile({ endpointUrl, localEndpoint }: EndpointProfile): boolean {
  return Boolean(endpointUrl || localEndpoint);
}

/** What is remembered about a profile is kept under this key. */
export function profileKeyOf(profile: EndpointProfile): string {
  return isEndpointProfile(profile) ? `local:${profile.id ?? profile.endpointUrl ?? profile.name}` : profile.name;
}
