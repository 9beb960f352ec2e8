export type * from './tables/descriptions';
export type * from './tables/details';
export type * from './tables/failures';
export type * from './tables/files';
export type * from './tables/pages';
export type * from './tables/statements';
export type * from './tables/wholeTables';
export type * from './tables/writes';

/** A request about one table. */
export interface TableRequest {
  tablePath: string;
  requestId: string;
}
