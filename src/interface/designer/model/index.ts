/*
 * What the designer's screen may use.
 *
 * A model lives in a `ModelStore`, one for each name in the whole window. `useShownModel(tab.key)` gives the one that
 * the tab's designer shows, `useModelState(store)` its model and its steps for undo. Every change of the user is
 * `store.edit(model => someEdit(model, …))`; the edits are pure functions. Rows are named by their `__id`.
 */

export {
  type AttributeTypeInfo,
  attributeCodeOfType,
  attributeTypeInfo,
  attributeTypeOfCode,
  COMPOSITE_STRING_TYPE,
  DESIGNER_ATTRIBUTE_TYPES,
  DYNAMO_TYPE_CODES,
  defaultAttributeValue,
  normalizeAttributeType,
} from './attributeTypes';
export { cellText, sortRowsBy } from './cellText';
export { coerceAttributeValue } from './coerceAttributeValue';
export { createDesignerModel, designerTime, type NewModel } from './createDesignerModel';
export {
  attributeValueFromDynamoJson,
  cellToAttributeValue,
  type DynamoJson,
  type DynamoJsonItem,
  fromDynamoJson,
  isCellExportable,
  rowFromDynamoJson,
  rowToItem,
  toDynamoJson,
  typeCodeOf,
} from './dynamoJson';
export * from './edits';
export { entityModels, entityTypeOf } from './entityModels';
export {
  FILTER_OPERATORS,
  newFilterExpression,
  rowMatchesAllFilters,
  SORT_KEY_OPERATORS,
  sortKeyCondition,
} from './filters';
export { keyAttributeType } from './keyAttributeType';
export { isProjection, toDynamoProjection } from './projections';
export { attributeNamesOf, cellOf, cellsOf, internalNameText, isInternalName, newRow, UNFILLED } from './rows';
export {
  deleteModelQuery,
  loadModelQueries,
  saveModelQueries,
  saveModelQuery,
  useModelQueries,
} from './store/accessPatterns';
export { DESIGNER_SETTINGS_DEFAULTS, readDesignerSettings, setDesignerSetting } from './store/designerSettings';
export type { ModelState, ModelStore } from './store/ModelStore';
export {
  isModelNameTaken,
  listSavedModels,
  loadSavedModel,
  modelListVersion,
  type SavedModel,
} from './store/savedModels';
export {
  clearActiveModel,
  deleteSavedModel,
  showHome,
  showLastModel,
  showModel,
  showSavedModel,
  useShownModel,
} from './store/shownModels';
export { useModelState } from './store/useModelState';
export { summarizeCellValue } from './summaries';
export {
  isKeyTemplate,
  type Placeholder,
  parsePlaceholder,
  renderCell,
  renderKeyTemplate,
  renderTemplatesInRows,
  templateParts,
} from './templates';
export type * from './types';
