/** The same for every spelling of an endpoint's address. */
export function endpointMatchKey(endpoint: string): string {
  const text = endpoint.trim();
  return (URL.canParse(text) ? addressOf(new URL(text)) : text).replace(/\/+$/, '').toLowerCase();
}

function addressOf({ protocol, host, pathname }: URL): string {
  return `${protocol}//${host}${pathname}`;
}
