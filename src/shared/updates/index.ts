export { applyUpdateExpression, type UpdateExpressionRequest } from './applyUpdateExpression';
export { addToValue, deleteFromValue } from './combineValues';
export { parseDocumentPath, splitPath } from './documentPath';
export { UnsupportedUpdateError } from './UnsupportedUpdateError';
export { type UpdateAction, updateActionsOf } from './updateActions';
