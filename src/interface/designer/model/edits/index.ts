export {
  addAttribute,
  addAttributeToEntityType,
  excludeColumn,
  removeAttribute,
  removeAttributeFromAllItems,
  setExcludedColumns,
  setTemplateOfEntityType,
} from './attributes';
export { addIndex, removeIndex, selectedIndexOf, selectIndex } from './indexes';
export { cellsOfEntity, populateRow } from './populateRow';
export { addItem, addPartition, duplicateRow, removePartition, removeRow, updateCell, updateRow } from './rows';
