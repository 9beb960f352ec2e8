import type { KeyAttribute, KeyPair, NewTable, TableChange } from './NewTable';

/** Gives a key another name. It takes over the type that another key of that name has. */
export function renameKey(target: KeyAttribute, AttributeName: string): TableChange {
  return table => {
    const known = AttributeName
      ? keysOf(table).find(key => key !== target && key.AttributeName === AttributeName)
      : undefined;
    const renamed = { ...target, AttributeName, AttributeType: (known ?? target).AttributeType };
    return changeKeys(table, key => (key === target ? renamed : key));
  };
}

/** Changes the type of an attribute, wherever it is a key. */
export function retypeKey(target: KeyAttribute, AttributeType: KeyAttribute['AttributeType']): TableChange {
  const isMeant = (key: KeyAttribute) =>
    key === target || (target.AttributeName !== '' && key.AttributeName === target.AttributeName);
  return table => changeKeys(table, key => (isMeant(key) ? { ...key, AttributeType } : key));
}

function keysOf({ keySchema, gsis }: NewTable): KeyAttribute[] {
  return [...keySchema, ...gsis.flatMap(({ KeySchema }) => KeySchema)];
}

function changeKeys(table: NewTable, change: (key: KeyAttribute) => KeyAttribute): NewTable {
  const changePair = ([partitionKey, sortKey]: KeyPair): KeyPair => [change(partitionKey), change(sortKey)];
  return {
    ...table,
    keySchema: changePair(table.keySchema),
    gsis: table.gsis.map(index => ({ ...index, KeySchema: changePair(index.KeySchema) })),
  };
}
