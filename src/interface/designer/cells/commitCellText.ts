/*
 * Turns the text left in a field into a model edit. Templates are recognised first, then unchanged
 * and empty texts, and only what remains is converted to the cell's type.
 */
import { notifyError } from '../../state/Notifications';
import {
  cellText,
  coerceAttributeValue,
  type DesignerAttributeValue,
  type DesignerModel,
  type DesignerRow,
  entityModels,
  isKeyTemplate,
  type ModelStore,
  normalizeAttributeType,
  renderKeyTemplate,
  UNFILLED,
  updateCell,
} from '../model';
import { offerSampleData, offerTemplateForAll } from './offers';
import { shownText } from './shownText';

interface TypedText {
  store: ModelStore;
  row: DesignerRow;
  attribute: string;
  cell: DesignerAttributeValue | undefined;
  text: string;
  isSortKey: boolean;
}

/** Puts what the user typed into the model, and offers what may follow from it. A text that does not fit changes nothing. */
export function commitCellText({ store, row, attribute, cell, text, isSortKey }: TypedText): void {
  const { entityTypeAttributeName } = store.model;
  // Works on the model that the store passes in, not on the one the cell was drawn from.
  const put = (changed: DesignerAttributeValue) => (current: DesignerModel) =>
    updateCell(current, { rowId: row.__id, attribute, cell: changed });

  // The template is stored with the value it gives for this row. Only a sort key whose template is
  // new leads to the offer for other items.
  if (isKeyTemplate(text)) {
    const value = renderKeyTemplate(text, row).renderedValue;
    store.edit(put({ type: 'string', template: text, value }));
    if (isSortKey && cell?.template !== text) offerTemplateForAll(store, { row, attribute, template: text });
    return;
  }
  // Typing exactly the rendered value of a template keeps the template. Any other plain text
  // replaces it.
  const isUnchanged = cell?.template ? text === shownText(cell, row) : text === cellText(cell);
  if (isUnchanged) return;
  const type = normalizeAttributeType(cell?.type);
  // Leaves out the value but keeps the type, without a conversion that could reject an empty text.
  if (text === '') {
    store.edit(put({ type }));
    return;
  }
  const { value, error } = coerceAttributeValue(type, text);
  if (error !== undefined) {
    notifyError(error);
    return;
  }
  // Asked before the item becomes one of them itself.
  const entity =
    attribute === entityTypeAttributeName ? entityModels(store.model).find(entity => entity.type === text) : undefined;
  store.edit(put({ type, value }));
  if (entity && text !== UNFILLED) offerSampleData(store, { row, entity });
}
