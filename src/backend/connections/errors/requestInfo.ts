/*
 * Gathers the facts of a failed request field by field, so that one record may mix what the caller
 * knew, what the error says and what an earlier record kept.
 */
import type { RequestInfo } from '../../../shared/protocol/connections';
import { readMember } from '../../../shared/text/causes';
import { findAlongCauseChain, toFieldText } from './thrownValue';

/** What is known of the request that failed, from the caller, the error or a record made of it earlier. */
export function requestInfoOf(error: unknown, known: RequestInfo = {}): RequestInfo | undefined {
  const earlier = readMember(error, 'request');
  // The order is the precedence: the caller first, the earlier record last.
  const candidates = (name: keyof RequestInfo, nameOnError: string) => [
    known[name],
    findAlongCauseChain(error, nameOnError),
    readMember(earlier, name),
  ];
  const text = (name: keyof RequestInfo) =>
    candidates(name, name)
      .map(toFieldText)
      .find(found => found !== undefined);
  // Number.isFinite converts nothing, so a status of "503" as text is passed over for the next
  // candidate.
  const number = (name: keyof RequestInfo, nameOnError: string = name) =>
    candidates(name, nameOnError).find((found): found is number => Number.isFinite(found));
  const request = {
    requestId: text('requestId'),
    extendedRequestId: text('extendedRequestId'),
    statusCode: number('statusCode'),
    attempts: number('attempts'),
    retryDelayMs: number('retryDelayMs', 'retryDelay'),
  };
  // Compares with undefined because 0 is a finding too, as in a delay of 0 ms.
  return Object.values(request).some(found => found !== undefined) ? request : undefined;
}
