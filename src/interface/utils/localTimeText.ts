/** The time in the way of the user's country, or the text itself when it is none. */
export function localTimeText(time: string): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? time : date.toLocaleString();
}
