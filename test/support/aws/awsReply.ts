/*
 * Puts results and errors into the form that each service's client reads: XML for `sts` and `s3`,
 * JSON for the rest. `encodeResult` and `encodeError` choose by service and share the small
 * writers below. A reply without a status is sent as 200 by the server.
 */
import { randomUUID } from 'node:crypto';
import type { AwsError } from './AwsError';
import type { AwsService, Members } from './awsCall';
import { withOriginalNames } from './tables/dynalite';

export interface HttpReply {
  status?: number;
  headers?: Record<string, string>;
  body?: string | Buffer;
}

const STS_NAMESPACE = 'https://sts.amazonaws.com/doc/2011-06-15/';

/** Writes the result as the service does. */
export function encodeResult(service: AwsService, operation: string, result: Members): HttpReply {
  switch (service) {
    case 'sts': {
      const content = { [`${operation}Result`]: result, ResponseMetadata: { RequestId: randomUUID() } };
      return xml(`<${operation}Response xmlns="${STS_NAMESPACE}">${toXml(content)}</${operation}Response>`);
    }
    case 's3':
      return s3Result(result);
    default:
      return json(result);
  }
}

export function encodeError(service: AwsService, error: AwsError): HttpReply {
  // `status` is taken out here so that it becomes the HTTP status and does not show up in the
  // body.
  const { status = 400, ...details } = error.details;
  const content = { Code: error.code, Message: error.message };
  switch (service) {
    case 'sts': {
      const body = toXml({ Error: { Type: 'Sender', ...content }, RequestId: randomUUID() });
      return { ...xml(`<ErrorResponse xmlns="${STS_NAMESPACE}">${body}</ErrorResponse>`), status };
    }
    case 's3':
      return { ...xml(toXml({ Error: content })), status };
    default: {
      // For other services this is `false`, and spreading that adds nothing. `details` comes last
      // in the body, so a test can override any member.
      const oauth = service === 'sso-oidc' && { error: snakeCase(error.code), error_description: error.message };
      const reply = json({ __type: error.code, message: error.message, ...oauth, ...details });
      return { ...reply, status, headers: { ...reply.headers, 'x-amzn-errortype': error.code } };
    }
  }
}

function json(value: Members): HttpReply {
  return { headers: { 'content-type': 'application/x-amz-json-1.0' }, body: withOriginalNames(JSON.stringify(value)) };
}

function xml(body: string): HttpReply {
  return { headers: { 'content-type': 'text/xml' }, body };
}

function s3Result({ Body, ...result }: Members): HttpReply {
  // Content goes out as its raw bytes; anything else is wrapped in XML.
  if (Buffer.isBuffer(Body)) return { headers: { 'content-length': String(Body.length) }, body: Body };
  const reply = xml(toXml({ Result: result }));
  return result.ETag ? { ...reply, headers: { ...reply.headers, etag: String(result.ETag) } } : reply;
}

/** Lists stand as repeated elements. */
function toXml(members: object): string {
  // A list `Part` of 1 and 2 becomes two `Part` elements, a single value becomes one, and an empty
  // list leaves no trace.
  return Object.entries(members)
    .flatMap(([name, value]) => [value].flat().map(one => `<${name}>${toXmlText(one)}</${name}>`))
    .join('');
}

function toXmlText(value: unknown): string {
  if (typeof value === 'object' && value !== null) return toXml(value);
  // Character references keep text from being read as markup: `&` becomes `&#38;`.
  return String(value).replace(/[&<>]/g, character => `&#${character.charCodeAt(0)};`);
}

/** "AuthorizationPendingException" is "authorization_pending" in the standard's own words. */
function snakeCase(code: string): string {
  return code
    .replace(/Exception$/, '')
    .replace(/(?<=[a-z])[A-Z]/g, '_$&')
    .toLowerCase();
}
