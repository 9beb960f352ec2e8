import type { TableDescription } from '../../../../shared/protocol/tables';

/** What the item editor starts a new item with: the attributes of the table's key, to be filled in. */
export function newItemText(schema: Pick<TableDescription, 'KeySchema' | 'AttributeDefinitions'> | undefined): string {
  const members = schema?.KeySchema.map(({ AttributeName: name }) => {
    const definition = schema.AttributeDefinitions.find(({ AttributeName }) => AttributeName === name);
    return `${JSON.stringify(name)}: ${definition?.AttributeType === 'B' ? '{"$binary": ""}' : '""'}`;
  });
  return `{${members?.join(', ') ?? ''}}`;
}
