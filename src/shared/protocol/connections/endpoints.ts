/** Where and how to look for local endpoints. */
export interface OfflineConfig {
  port?: number | undefined;
  regions?: string[] | undefined;
  /** Signs requests to local endpoints in place of the built-in key. */
  overrideAccessKey?: string | undefined;
  endpoints?: string[] | undefined;
}

export interface EndpointTestRequest {
  requestId: string;
  endpoints: string[];
  region?: string | undefined;
  overrideAccessKey?: string | undefined;
}

export interface EndpointTestReply {
  requestId: string;
  results: EndpointTestResult[];
}

export type EndpointTestResult = EndpointTestSuccess | EndpointTestFailure;

export interface EndpointTestSuccess {
  endpoint: string;
  ok: true;
  latencyMs: number;
  service: 'LocalStack' | 'DynamoDB Local' | 'DynamoDB-compatible';
  version?: string | undefined;
}

export interface EndpointTestFailure {
  /** As entered when it is no valid address. */
  endpoint: string;
  ok: false;
  latencyMs: number;
  errorCode: EndpointTestErrorCode;
  message: string;
}

export type EndpointTestErrorCode =
  | 'invalid-endpoint'
  | 'timeout'
  | 'connection-refused'
  | 'tls-certificate'
  | 'tls-protocol'
  | 'auth-signature'
  | 'wrong-service'
  | 'malformed-response'
  | 'network-error';
