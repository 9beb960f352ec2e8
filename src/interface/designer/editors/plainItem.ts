import { type DynamoJson, type DynamoJsonItem, fromDynamoJson, toDynamoJson, typeCodeOf } from '../model';

/** In plain JSON a set could not be told from a list, nor bytes from a text. */
const WITHOUT_PLAIN_FORM: ReadonlySet<string | undefined> = new Set(['SS', 'NS', 'BS', 'B']);

/** The item without the names of its types. Fails with a sentence when a value would become another one. */
export function toPlainItem(item: DynamoJsonItem): unknown {
  for (const [name, value] of Object.entries(item)) {
    if (!hasPlainForm(value)) {
      throw new Error(`"${name}" holds a set or binary value, which only the DynamoDB JSON syntax can show.`);
    }
  }
  return fromDynamoJson({ M: item });
}

function hasPlainForm(value: DynamoJson): boolean {
  const code = typeCodeOf(value);
  if (code !== 'L' && code !== 'M') return !WITHOUT_PLAIN_FORM.has(code);
  return Object.values(value[code] ?? {}).every(member => hasPlainForm(member as DynamoJson));
}

export function fromPlainItem(plain: unknown): DynamoJsonItem {
  return toDynamoJson(plain).M as DynamoJsonItem;
}
