import { Button, dismissToast, showToast } from '../ui';

/** Leaves enough time to read the question and decide. */
const OFFER_MS = 10_000;

/**
 * A notice with a button. By default there is one offer at a time: an earlier one is about something that the user has
 * left behind.
 */
export function offer(text: string, answer: string, accept: () => void, id = 'designer-offer'): void {
  function choose(): void {
    dismissToast(id);
    accept();
  }
  showToast(
    <>
      {text}
      <Button size="xs" className="mt-2 flex" onClick={choose}>
        {answer}
      </Button>
    </>,
    { id, duration: OFFER_MS },
  );
}
