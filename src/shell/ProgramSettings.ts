export interface ProgramSettings {
  name: string;
  version: string;
  platform: NodeJS.Platform;
  isDevelopment: boolean;
  /** Where windows find the interface. */
  pageAddress: string;
  dataDirectory: string;
  logsDirectory: string;
  quit(): Promise<void>;
}
