import { randomId } from './randomId';

/** For a request whose answers come as events. The kind makes the log readable. */
export function newRequestId(kind: string): string {
  return `${kind}-${Date.now()}-${randomId()}`;
}
