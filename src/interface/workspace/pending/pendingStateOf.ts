import type { KeySchemaElement } from '../../../shared/protocol/tables';
import { parseTablePath } from '../../../shared/text/tablePath';
import { createTab, findDataTab, type TabRecord } from '../../state/tabs';
import { rowSourceOf } from '../rowSource';
import { type EditPlace, keySchemaOf } from './keyNamesOf';
import type { PendingContext } from './PendingServices';
import type { PendingState } from './planning/WritePlan';

/** What decisions about changes of a table depend on at this moment. */
export function pendingStateOf(context: PendingContext, place: EditPlace): PendingState {
  const { tabs, queue, origins, unanswered, keySchemas } = context;
  const { tablePath } = place;
  const enqueued = queue.getState().enqueued.filter(write => write.tablePath === tablePath);
  const shown = findDataTab(tabs.getState(), place);
  const keySchema = keySchemaOf(context, place);
  if (keySchema) keySchemas.set(tablePath, keySchema);
  // Whoever edits an item elsewhere does not mean the rows of the tab.
  const isTabMeant = shown?.schema && (!place.keySchema || rowSourceOf(shown).editable);
  const tab = isTabMeant || !keySchema ? shown : tabWithKeys(tablePath, keySchema, shown?.place);
  return { tablePath, tab, enqueued, origins, unanswered };
}

/** Stands for the tab of a table of which only the keys are known. */
function tabWithKeys(tablePath: string, keySchema: readonly KeySchemaElement[], place?: string): TabRecord {
  const { tableName } = parseTablePath(tablePath);
  const schema = { TableName: tableName, KeySchema: [...keySchema], AttributeDefinitions: [] };
  return { ...createTab({ tablePath }), schema, place };
}
