import type { StreamSpecification } from '../protocol/tables';
import { REPLICA_VIEW_TYPE } from './limits';

export interface StreamState {
  enabled: boolean;
  viewType?: StreamSpecification['StreamViewType'];
}

/** Why a table with this stream can have no new replica. */
export function replicaStreamProblem({ streams }: { streams: StreamState }): string | undefined {
  if (streams.enabled && streams.viewType === REPLICA_VIEW_TYPE) return undefined;
  return `Adding a replica requires DynamoDB Streams with the ${REPLICA_VIEW_TYPE} view type. Enable it in the same save or beforehand.`;
}
