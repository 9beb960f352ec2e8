import type { DeleteRequest, ItemWriteOutput, PutRequest, UpdateRequest } from './tables';

export interface McpSettings {
  enabled: boolean;
  /** 1024 to 65535. */
  port: number;
  allowWrites: boolean;
  /** A secret: whoever has it reads every loaded table. */
  token: string;
}

/** `startedAt` is an ISO 8601 text; `error` says why the last start failed. */
export type McpServerStatus = McpSettings & { url: string } & (
    | { state: 'running'; startedAt: string; error?: undefined }
    | { state: 'stopped'; startedAt?: undefined; error?: undefined }
    | { state: 'error'; error: string; startedAt?: undefined }
  );

/** An update names only the settings that change. */
export type McpServerRequest =
  | { action: 'status' | 'start' | 'stop' | 'regenerate-token' }
  | { action: 'update'; settings: Partial<Omit<McpSettings, 'token'>> };

export interface McpServerReply {
  action: McpServerRequest['action'];
  status: McpServerStatus;
  error?: string | undefined;
}

/** A write that an agent has made. */
export type McpWriteRecord = {
  id: string;
  /** Milliseconds since 1970. */
  at: number;
  tablePath: string;
  /** The answer got lost: the table may or may not have taken the write, and nobody knows what was there before. */
  isUnanswered?: true | undefined;
} & (McpItemWrite | McpStatementWrite);

/** The request as it was sent, and in the result's `Attributes` the item before it. */
export type McpItemWrite = {
  tool: 'put_item' | 'update_item' | 'delete_item' | 'batch_write';
  /** Partition key first. */
  keyNames: string[];
  result: ItemWriteOutput;
  /** The same for all writes of one batch. */
  batchId?: string | undefined;
} & (
  | { operationType: 'PUT'; params: PutRequest }
  | { operationType: 'UPDATE'; params: UpdateRequest }
  | { operationType: 'DELETE'; params: DeleteRequest }
);

export interface McpStatementWrite {
  tool: 'partiql';
  operationType: 'PARTIQL';
  keyNames: [];
  params: { Statement: string };
  statement: string;
}
