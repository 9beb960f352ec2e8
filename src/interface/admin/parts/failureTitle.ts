import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import { failureKindOf } from '../../../shared/text/failureKind';

/** What went wrong with a table, in a few words. A screen may have others for some kinds of failures. */
export function failureTitle(
  error: ControlPlaneError,
  titles: Partial<Record<ControlPlaneError['kind'], string>> = {},
): string {
  const { kind } = error;
  if (titles[kind]) return titles[kind];
  if (kind === 'access-denied') return 'Access denied';
  if (kind === 'not-found') return 'Table not found';
  return failureKindOf(error) === 'unreachable' ? 'DynamoDB did not answer' : 'DynamoDB rejected the request';
}
