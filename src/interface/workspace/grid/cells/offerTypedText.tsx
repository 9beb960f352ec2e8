import { Button, dismissToast, firstClick, showToast } from '../../../ui';

/** Long enough to see that the last cell is not as it was typed. */
const OFFER_MS = 20_000;

/** Tells that a cell was left without saving, and offers to keep its text. `keep` tells whether it could. */
export function offerTypedText(message: string, keep: () => boolean): void {
  const id = showToast(
    <>
      {message}
      <Button size="xs" className="mt-2 flex" onClick={firstClick(() => keep() && dismissToast(id))}>
        Keep it
      </Button>
    </>,
    { kind: 'warning', duration: OFFER_MS },
  );
}
