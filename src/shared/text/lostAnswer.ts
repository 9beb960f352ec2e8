/** Said after the reason why a write has no answer. */
export const LOST_ANSWER = 'The table may have taken the change all the same.';

export function withLostAnswer(reason: string): string {
  return `${reason.replace(/\.?$/, '.')} ${LOST_ANSWER}`;
}
