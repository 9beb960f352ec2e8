/*
 * Opens the JSON dialog for a target in the table and writes the result back to the store. With an
 * attribute in the target it edits that one value in its present type; without one it edits the
 * item's other attributes as DynamoDB JSON. Both ways look the row up by its id on each render and
 * store the change with store.edit.
 */
import { notifyError, notifyInfo } from '../../state/Notifications';
import type { JsonTarget } from '../DesignerContext';
import {
  attributeNamesOf,
  attributeTypeInfo,
  cellOf,
  coerceAttributeValue,
  type DynamoJsonItem,
  defaultAttributeValue,
  type ModelStore,
  rowFromDynamoJson,
  rowToItem,
  updateCell,
  updateRow,
} from '../model';
import { otherAttributeNames } from '../otherAttributeNames';
import { AttributesJsonModal } from './AttributesJsonModal';

interface JsonEditorProps {
  store: ModelStore;
  target: JsonTarget;
  onClose: () => void;
}

/** The editor of one map, list or set, or of everything in an item but its keys and its entity type. */
export function JsonEditor({ store, target, onClose }: JsonEditorProps) {
  const { rowId, attribute } = target;
  const row = store.model.data.find(({ __id }) => __id === rowId);
  // The item may have been removed in the meantime; then there is nothing to edit.
  if (!row) return null;
  if (attribute === undefined) {
    const shown = rowToItem(row, otherAttributeNames(attributeNamesOf([row]), store.model));
    return (
      <AttributesJsonModal
        modalTitle="Other Attributes"
        initialValue={shown}
        onClose={onClose}
        saveAttributes={item => {
          // Turned into cells before the edit, because the message below needs their names too.
          const cells = rowFromDynamoJson(item as DynamoJsonItem);
          store.edit(model => updateRow(model, rowId, cells));
          // updateRow leaves attributes in place that the text no longer has. If id and created
          // were shown and the user saves {}, both are named in the message.
          tellWhatStays(Object.keys(shown).filter(name => !Object.hasOwn(cells, name)));
        }}
        ddbJson
      />
    );
  }

  const cell = cellOf(row, attribute);
  const { type, description } = attributeTypeInfo(cell?.type);
  // Validation in the dialog reports the error only, so the value is converted once more here to
  // get the result that is stored.
  function save(typed: unknown): void {
    const { value, error } = coerceAttributeValue(type, typed);
    // The cell keeps its type, and a value that does not fit leaves the model alone.
    if (error !== undefined) notifyError(error);
    else store.edit(model => updateCell(model, { rowId, attribute: attribute!, cell: { type, value } }));
  }
  return (
    <AttributesJsonModal
      modalTitle={`${description} attribute "${attribute}"`}
      initialValue={cell?.value ?? defaultAttributeValue(type)}
      onClose={onClose}
      validate={typed => coerceAttributeValue(type, typed).error}
      saveAttributes={save}
    />
  );
}

/** The editor adds and changes, and takes nothing away. */
function tellWhatStays(names: readonly string[]): void {
  // Nothing was left out, so no message is needed.
  if (names.length === 0) return;
  const list = names.map(name => `"${name}"`).join(', ');
  notifyInfo(`Still in the item: ${list}. To clear one, choose "Empty Attribute" in its menu in the table view.`);
}
