export type ControlPlaneErrorKind = 'validation' | 'unsupported' | 'access-denied' | 'not-found' | 'timeout' | 'aws';

/** Why an action on a table as a whole failed: its settings, backups, metrics or stream. */
export interface ControlPlaneError {
  kind: ControlPlaneErrorKind;
  /** Whole sentences for the user. */
  message: string;
  code?: string | undefined;
  statusCode?: number | undefined;
  /** The one that AWS gave. */
  requestId?: string | undefined;
  /** The service's own error body. */
  details?: object | undefined;
}

/** The end of a save whose updates had begun. What was applied stays applied; updates are named by their labels. */
export interface TableSettingsError extends ControlPlaneError {
  failedUpdate: string;
  appliedUpdates: string[];
  /** Never attempted. */
  skippedUpdates: string[];
}
