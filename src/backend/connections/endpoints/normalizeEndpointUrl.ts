import { ExplainedError } from '../errors/ExplainedError';

/** The one spelling of an endpoint's address: two are the same when these are equal. Fails with a sentence for the user. */
export function normalizeEndpointUrl(text: string): string {
  const address = text.trim();
  if (!address) throw new ExplainedError('Enter an endpoint URL beginning with http:// or https://.');
  if (!URL.canParse(address)) {
    throw new ExplainedError('Invalid endpoint URL. Include http:// or https:// and bracket IPv6 addresses.');
  }
  const url = new URL(address);
  if (!/^https?:$/.test(url.protocol)) throw new ExplainedError('DynamoDB endpoints must use http:// or https://.');
  url.username = '';
  url.password = '';
  url.search = '';
  url.hash = '';
  return url.href.replace(/\/+$/, '');
}

/** The same for every spelling of an address; the text itself when it is none. */
export function endpointKeyOf(text: string): string {
  try {
    return normalizeEndpointUrl(text);
  } catch {
    return text.trim();
  }
}
