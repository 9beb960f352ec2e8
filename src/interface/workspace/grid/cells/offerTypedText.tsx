import { ItemOperationsContext } from '../../../state/operations';
import { Button, dismissToast, firstClick, showToast } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { useTypedText } from '../../editor/useTypedText';
import { TableOutOfView } from '../../pending/notices/notifyOpen';

/** Nothing else has the text. Who does not want it closes the notice, or lets the work of some minutes pass. */
const OFFER_MS = 180_000;

interface Offer {
  /** The notice with this id gives way. */
  id: string;
  /** For a text that belongs to an item. */
  tablePath?: string;
  /** Tells whether it could. */
  keep: () => boolean;
}

/** Tells that a cell was left without saving, and offers to keep its text. A function is asked again after every save. */
export function offerTypedText(message: string | (() => string), offer: Offer): void {
  showToast(<TypedText {...offer} message={message} />, { id: offer.id, kind: 'warning', duration: OFFER_MS });
}

function TypedText({ message, id, tablePath, keep }: Offer & { message: string | (() => string) }) {
  useTypedText(true);
  const text = useStoreSelector(ItemOperationsContext, () => (typeof message === 'string' ? message : message()));
  return (
    <>
      {tablePath !== undefined && <TableOutOfView tablePath={tablePath} />}
      {text}
      <Button size="xs" className="mt-2 flex" onClick={firstClick(() => keep() && dismissToast(id))}>
        Keep it
      </Button>
    </>
  );
}
