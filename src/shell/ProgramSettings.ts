export interface ProgramSettings {
  name: string;
  version: string;
  platform: NodeJS.Platform;
  isDevelopment: boolean;
  /** Where windows find the interface. */
  pageAddress: string;
  /** The built interface. */
  interfaceDirectory: string;
  /** Runs the backend of a page in the user's own browser. */
  browserWorkerFile: string;
  dataDirectory: string;
  logsDirectory: string;
  quit(): Promise<void>;
}
