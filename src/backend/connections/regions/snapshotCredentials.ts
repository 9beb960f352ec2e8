import { type ManagedCredentials, StaticCredentials } from '../ManagedCredentials';

/**
 * The keys of this moment, for a short task. A client lives as long as its credentials: one over these goes with the
 * task, while those of every region of every profile would fill the memory.
 */
export async function snapshotCredentials(
  credentials: ManagedCredentials | undefined,
): Promise<ManagedCredentials | undefined> {
  return credentials && new StaticCredentials(await credentials.get(), credentials);
}
