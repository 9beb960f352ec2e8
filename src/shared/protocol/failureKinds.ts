/** What a failure means for whoever meets it. The backend says it with every failure that it sends. */
export const FAILURE_KINDS = ['signed-out', 'denied', 'missing', 'throttled', 'unreachable', 'other'] as const;

export type FailureKind = (typeof FAILURE_KINDS)[number];
