/** Why a change was not taken back. */
export interface UndoRefusal {
  /** One sentence or more. */
  reason: string;
  /** What "Force undo" would do, as it follows "to". */
  byForce?: string | undefined;
}

export const BRING_BACK = 'bring it back without what this history entry did';

export const forceAdvice = (byForce: string, place = '') => `Use "Force undo"${place} to ${byForce}.`;

/** As the history says it, beside the button. */
export function refusalText({ reason, byForce }: UndoRefusal): string {
  return byForce ? `${reason} ${forceAdvice(byForce)}` : reason;
}
