/*
 * Optional members that are copied from a record of the backend also accept undefined:
 * whether a member is missing or undefined makes no difference to a reader.
 */

export type * from './connections/authentication';
export type * from './connections/awsFiles';
export * from './connections/discovery';
export type * from './connections/endpoints';
export type * from './connections/includedProfiles';
export * from './connections/profileLoadErrors';
export type * from './connections/profileReloads';
export type * from './connections/profiles';
export type * from './connections/regions';
