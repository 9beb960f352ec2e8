/** Where a program finds its table. */
export interface ProgramPlace {
  profileName: string;
  region: string;
  /** Of a database with an address of its own. */
  endpoint?: string | undefined;
}
