/** What the item editor starts a new item with: the attributes of the table's key, to be filled in. */
export function newItemText(keyNames: readonly string[]): string {
  return `{${keyNames.map(name => `${JSON.stringify(name)}: ""`).join(', ')}}`;
}
