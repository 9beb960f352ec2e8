import type { VectorSearchFailure } from '../../../../shared/protocol/tableTools';
import { readMember } from '../../../../shared/text/causes';
import { failureCauseOf } from '../../../../shared/text/failureKind';

interface NeededPermission {
  action: string;
  resource: string;
  /** What the user reads when the profile lacks it. */
  refusal: string;
}

class PermissionError extends Error {
  override readonly name = 'AccessDenied';

  constructor(
    { action, resource, refusal }: NeededPermission,
    override readonly cause: unknown,
  ) {
    super(refusal);
    this.permission = { action, resource };
  }

  readonly permission: NonNullable<VectorSearchFailure['permission']>;
}

/** Runs a step that AWS may not allow the profile. The failure then tells which permission to ask for. */
export async function permitted<Result>(needed: NeededPermission, step: () => Promise<Result>): Promise<Result> {
  try {
    return await step();
  } catch (failure) {
    throw failureCauseOf(failure) === 'denied' ? new PermissionError(needed, failure) : failure;
  }
}

export function toVectorSearchFailure(failure: unknown): VectorSearchFailure {
  const error = String(readMember(failure, 'message') || 'Semantic search failed.');
  if (!(failure instanceof PermissionError)) return { error };
  const { permission, cause } = failure;
  return { error, permission, awsError: String(readMember(cause, 'message')) };
}
