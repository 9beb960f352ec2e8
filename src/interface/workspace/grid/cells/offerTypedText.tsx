import { Button, dismissToast, firstClick, showToast } from '../../../ui';
import { useTypedText } from '../../editor/useTypedText';

/** Nothing else has the text. Who does not want it closes the notice, or lets the work of some minutes pass. */
const OFFER_MS = 180_000;

interface Offer {
  /** The notice with this id gives way. */
  id: string;
  /** Tells whether it could. */
  keep: () => boolean;
}

/** Tells that a cell was left without saving, and offers to keep its text. */
export function offerTypedText(message: string, offer: Offer): void {
  showToast(<TypedText {...offer} message={message} />, { id: offer.id, kind: 'warning', duration: OFFER_MS });
}

function TypedText({ message, id, keep }: Offer & { message: string }) {
  useTypedText(true);
  return (
    <>
      {message}
      <Button size="xs" className="mt-2 flex" onClick={firstClick(() => keep() && dismissToast(id))}>
        Keep it
      </Button>
    </>
  );
}
