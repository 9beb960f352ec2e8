export type * from './transfer/exports';
export * from './transfer/fileImport';
export type * from './transfer/s3Import';
export type * from './transfer/schedules';
