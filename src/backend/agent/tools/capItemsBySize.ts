export interface CappedItems<Item> {
  items: Item[];
  truncated?: true | undefined;
  /** Says how many items were dropped, and ends with the advice. */
  note?: string | undefined;
}

/** The first items, as many as fit into so many characters of JSON; always at least one. */
export function capItemsBySize<Item>(items: readonly Item[], maxLength: number, advice: string): CappedItems<Item> {
  let length = 2;
  const end = items.findIndex((item, index) => {
    length += JSON.stringify(item).length + 1;
    return index > 0 && length > maxLength;
  });
  if (end < 0) return { items: [...items] };
  const dropped = `${items.length - end} item(s) were dropped because the response exceeded`;
  return {
    items: items.slice(0, end),
    truncated: true,
    note: `${dropped} ~${Math.round(maxLength / 1000)} KB. ${advice}`,
  };
}
