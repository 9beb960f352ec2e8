import {
  addAttributeToEntityType,
  type DesignerRow,
  type EntityModel,
  entityTypeOf,
  type ModelStore,
  populateRow,
  setTemplateOfEntityType,
} from '../model';
import { offer } from '../offer';

/** Asks whether the other items of the entity type follow the template as well, if there are any. */
export function offerTemplateForAll(
  store: ModelStore,
  { row, attribute, template }: { row: DesignerRow; attribute: string; template: string },
): void {
  const { data, entityTypeAttributeName } = store.model;
  const entityType = entityTypeOf(row, entityTypeAttributeName);
  if (!entityType) return;
  const others = data.filter(other => entityTypeOf(other, entityTypeAttributeName) === entityType);
  if (others.length < 2) return;
  offer('Do you want to change the template in all instances of this model?', 'Yes, Update', () =>
    store.edit(model => setTemplateOfEntityType(model, { attribute, entityType, template })),
  );
}

/** Asks whether an item that has just got an entity type gets its attributes too. */
export function offerSampleData(store: ModelStore, { row, entity }: { row: DesignerRow; entity: EntityModel }): void {
  offer(
    `Looks like you're trying to add an instance of "${entity.type}" model. Would you like to prepopulate relevant attributes with sample data?`,
    'Yes, populate',
    () => store.edit(model => populateRow(model, row.__id, entity)),
  );
}

/** Asks whether the other items of the entity type get the new attribute too. */
export function offerAttributeForAll(
  store: ModelStore,
  { attribute, entityType }: { attribute: string; entityType: string },
): void {
  offer(
    `Do you want to add attribute "${attribute}" to all instances of the "${entityType}" model?`,
    'Yes, add to all instances',
    () => store.edit(model => addAttributeToEntityType(model, attribute, entityType)),
  );
}
