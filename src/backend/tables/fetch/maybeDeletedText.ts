/** For the tab whose table cannot be read because it is not loaded. */
export function maybeDeletedText(tablePath: string): string {
  return `Table ${tablePath} is no longer available. It may have been deleted; reload the profile and retry.`;
}
