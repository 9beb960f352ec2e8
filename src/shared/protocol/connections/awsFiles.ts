export interface AddProfileRequest {
  name: string;
  type: 'accessSecretKeyPair' | 'sso' | 'credential_process' | 'mfa';
  region?: string | undefined;
  /** Sections to append to the AWS credentials file and to the AWS config file. */
  credentials?: string | undefined;
  config?: string | undefined;
}

export type AddProfileResult =
  | { ok: true; name: string; written: { kind: AwsFileKind; path: string }[] }
  | { ok: false; name: string; message: string };

/** A member that is absent leaves that file as it is; an empty text means the default file again. */
export interface CustomAwsFilePaths {
  configFile?: string;
  sharedCredentialsFile?: string;
}

export type AwsFileKind = 'config' | 'credentials';

/** What was found at the place of one AWS file. */
export interface AwsFileRecord {
  kind: AwsFileKind;
  path: string;
  source: 'custom' | 'environment' | 'default';
  status: 'missing' | 'unreadable' | 'empty' | 'malformed' | 'readable';
  /** The malformed line, counted from 1, and what is wrong with it, without its contents. */
  line?: number | undefined;
  context?: string | undefined;
}
