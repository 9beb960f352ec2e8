export { applyUpdateExpression, type UpdateExpressionRequest } from './applyUpdateExpression';
export { addToValue, deleteFromValue } from './combineValues';
export { parseExpressionPath } from './parseExpressionPath';
export { UnsupportedUpdateError } from './UnsupportedUpdateError';
export { type UpdateAction, updateActionsOf } from './updateActions';
