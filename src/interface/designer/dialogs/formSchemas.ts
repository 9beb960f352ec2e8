/*
 * Describes the fields of two dialogs as data and checks a single value against such a
 * description. The form hook calls checkSchemaField for each field, and the text field component
 * takes its labels from the same schema, so a new field starts here.
 */
import { internalNameText, isInternalName } from '../model';

interface FieldSchema {
  readonly title: string;
  readonly description: string;
  /** The whole value has to match it. */
  readonly pattern?: string;
}

/**
 * The Field type ties both parts together: each field needs its properties, and only a known field
 * can be required.
 */
export interface DesignerFormSchema<Field extends string = string> {
  readonly required: readonly Field[];
  readonly properties: Readonly<Record<Field, FieldSchema>>;
}

const ATTRIBUTE_NAME = '^[a-zA-Z0-9_-]+$';
/**
 * The bar splits the whole pattern, so each side needs its own anchors.
 */
const OPTIONAL_ATTRIBUTE_NAME = '^$|^[a-zA-Z0-9_-]+$';

export const GSI_FORM_SCHEMA: DesignerFormSchema<'indexName' | 'partitionKey' | 'sortKey'> = {
  required: ['indexName', 'partitionKey'],
  properties: {
    indexName: {
      title: 'Index Name',
      description: 'The name of the secondary index.',
      pattern: '^[a-zA-Z0-9_.-]+$',
    },
    partitionKey: {
      title: 'Partition Key',
      description: 'Partition key attribute name',
      pattern: ATTRIBUTE_NAME,
    },
    sortKey: {
      title: 'Sort Key (optional)',
      description: 'Sort key attribute name',
      pattern: OPTIONAL_ATTRIBUTE_NAME,
    },
  },
};

export const NEW_MODEL_FORM_SCHEMA: DesignerFormSchema<
  'partitionKey' | 'sortKey' | 'entityTypeAttributeName' | 'modelName'
> = {
  required: ['partitionKey', 'entityTypeAttributeName', 'modelName'],
  properties: {
    partitionKey: {
      title: 'Partition Key',
      description:
        'DynamoDB uses the partition key’s value as an input to an internal hash function. The output from the hash function determines the partition in which the item is stored. Also known as "Hash Key"',
      pattern: ATTRIBUTE_NAME,
    },
    sortKey: {
      title: 'Sort Key (optional)',
      description: 'The sort key is used to sort items with the same partition. Also known as "Range Key"',
      pattern: OPTIONAL_ATTRIBUTE_NAME,
    },
    entityTypeAttributeName: {
      title: 'Entity Type Attribute Name',
      description:
        'Attribute used to distinguish different entity types, something like "type" or "entityType". This attribute will be used to distinguish items.',
      pattern: ATTRIBUTE_NAME,
    },
    modelName: {
      title: 'Model Name',
      description: 'Name of your model. Must contain only (a-z, A-Z, 0-9, -, _, -) characters.',
      pattern: ATTRIBUTE_NAME,
    },
  },
};

/** Returns what is wrong with the value of a field, as a sentence, or nothing. */
export function checkSchemaField<Field extends string>(
  { required, properties }: DesignerFormSchema<Field>,
  field: Field,
  value = '',
): string | undefined {
  // An empty value is settled here and does not reach the pattern, so an optional field may stay
  // empty.
  if (value === '') return required.includes(field) ? 'This field is required.' : undefined;
  // Has to come before the pattern, which would accept a name like "__id".
  if (isInternalName(value)) return internalNameText(value);
  const { pattern } = properties[field];
  // A pattern may match anywhere in a text, so the anchors in it are what makes it cover the whole
  // value.
  if (pattern === undefined || new RegExp(pattern).test(value)) return undefined;
  // The sentence follows from the pattern: for an index name it lists the dot too. It fits
  // patterns of these characters; one that allows others needs another sentence.
  return `Use letters, digits, ${pattern.includes('.') ? '".", ' : ''}"-" and "_" only.`;
}
