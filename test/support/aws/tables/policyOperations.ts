/*
 * Keeps the resource policies of tables in memory and answers the operations that get, put and
 * delete them. Each operation first finds the table by its ARN, and both changes compare revisions
 * before they touch the map.
 */
import { AwsError } from '../AwsError';
import type { Members } from '../awsCall';
import type { TableEngine, TableOperation } from './TableEngine';

/** Resource policies of tables. A save that expects another revision than the stored one is refused. */
export function policyOperations(engine: TableEngine): Record<string, TableOperation> {
  const policies = new Map<unknown, { Policy: unknown; RevisionId: string }>();
  let revisions = 0;

  async function tableId({ ResourceArn }: Members): Promise<unknown> {
    // Cuts off everything up to ":table/", and a bare name passes unchanged. Keyed by id, a policy
    // does not pass to a later table of the same name that has another id.
    return (await engine.table(String(ResourceArn).replace(/^.*:table\//, ''))).TableId;
  }

  function check(id: unknown, { ExpectedRevisionId: expected }: Members): void {
    // A caller that expects NO_POLICY succeeds only while no policy is stored. Without an expected
    // revision nothing is compared.
    const current = policies.get(id)?.RevisionId ?? 'NO_POLICY';
    if (expected !== undefined && expected !== current) throw notFound();
  }

  return {
    GetResourcePolicy: async input => {
      const policy = policies.get(await tableId(input));
      if (!policy) throw notFound();
      return policy;
    },
    PutResourcePolicy: async input => {
      const id = await tableId(input);
      check(id, input);
      // One counter serves all tables and never goes back, so a deleted policy's revision is not
      // given out again.
      revisions += 1;
      policies.set(id, { Policy: input.Policy, RevisionId: String(revisions) });
      return { RevisionId: String(revisions) };
    },
    DeleteResourcePolicy: async input => {
      const id = await tableId(input);
      check(id, input);
      policies.delete(id);
      return {};
    },
  };
}

function notFound(): AwsError {
  return new AwsError('PolicyNotFoundException', 'The operation tried to access a nonexistent resource-based policy.');
}
