import type { KeySchemaElement } from '../../../shared/protocol/tables';
import { findDataTab, type ItemPlace } from '../../state/tabs';
import type { PendingContext } from './PendingServices';

/** Where an item was edited. */
export interface EditPlace extends ItemPlace {
  tablePath: string;
  /** For an item that was edited elsewhere: its table may be shown nowhere, or with rows that cannot be edited. */
  keySchema?: readonly KeySchemaElement[] | undefined;
}

/** The keys of a table that is shown or was edited. */
export function keySchemaOf(
  { tabs, keySchemas }: Pick<PendingContext, 'tabs' | 'keySchemas'>,
  place: EditPlace,
): readonly KeySchemaElement[] | undefined {
  const shown = findDataTab(tabs.getState(), place)?.schema?.KeySchema;
  return [shown, place.keySchema, keySchemas.get(place.tablePath)].find(keys => keys?.length);
}

/** The same by their names: none when they are not known. */
export function keyNamesOf(context: Pick<PendingContext, 'tabs' | 'keySchemas'>, place: EditPlace): string[] {
  return keySchemaOf(context, place)?.map(({ AttributeName }) => AttributeName) ?? [];
}
