/** What a failure means for whoever meets it. The backend says it with every failure that it sends. */
export const FAILURE_KINDS = ['signed-out', 'denied', 'missing', 'throttled', 'unreachable', 'other'] as const;

export type FailureKind = (typeof FAILURE_KINDS)[number];

/** The kind that a failure carries. */
export function failureKindOf(failure: unknown): FailureKind {
  const kind = typeof failure === 'object' && failure !== null ? (failure as { kind?: unknown }).kind : undefined;
  return FAILURE_KINDS.find(known => known === kind) ?? 'other';
}
