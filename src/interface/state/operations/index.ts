export { hasWaitingChanges } from './hasWaitingChanges';
export { ItemOperationsContext, ItemOperationsProvider } from './ItemOperationsContext';
export type { ItemOperationsAction, ItemOperationsState, NewWrite } from './itemOperationsReducer';
export { makeItemOperation, type WriteData, type WriteOptions, type WriteType } from './makeItemOperation';
