import type { AuthenticationMethod, ProfileLoadErrorRecord } from '../connections';
import type { FailureKind } from '../failureKinds';
import type { AwsRequestError } from '../operationErrors';

/** Any failed read or table action. */
export interface DataRequestError extends AwsRequestError {
  /** These four come with the code "AUTH_REQUIRED": the user must authenticate first. */
  profileName?: string | undefined;
  method?: AuthenticationMethod | undefined;
  mfaSerial?: string | undefined;
  cause?: ProfileLoadErrorRecord | undefined;
}

export type RequestFailure = DataRequestError | ProfileLoadErrorRecord;

export interface TableActionError {
  kind: FailureKind;
  name?: string | undefined;
  code: string;
  message: string;
}
