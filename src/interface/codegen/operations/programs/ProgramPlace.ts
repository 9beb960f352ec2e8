/** Where a program finds its table. */
export interface ProgramPlace {
  profileName: string;
  region: string;
  /** Of a database on the user's own machine. */
  endpoint?: string | undefined;
}
