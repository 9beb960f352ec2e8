import { copyText } from '../../../state/copyText';
import { excerptOf } from '../../grid/cells/editedCell';
import { offerTypedText } from '../../grid/cells/offerTypedText';

/** For a statement, or the parameters of a request, that was typed, never ran, and has just lost its editor. */
export function offerStatement(statement: string): void {
  const message = `A typed text that never ran is no longer in its editor: ${excerptOf(statement)} "Keep it" copies it.`;
  offerTypedText(message, {
    id: `typed ${statement}`,
    keep: () => {
      void copyText(statement);
      return true;
    },
  });
}
