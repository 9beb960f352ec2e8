import { Button, dismissToast, showToast } from '../ui';

/**
 * Tells of work that changes a table while its dialog or panel is out of sight, and lets the user stop it. The returned
 * function takes the notice away, and gives whether there was one: work that ends within the silence goes without it.
 */
export function noticeUnseenWork(work: string, stop: () => void, silenceMs = 1_000): () => boolean {
  let toast: string | undefined;
  const timer = setTimeout(() => {
    toast = showToast(
      <>
        {`${work} is still running, and may change what you edit there. Imports, truncations and other large changes of the table wait for it.`}
        <Button size="xs" className="mt-2 flex" onClick={stop}>
          Stop it
        </Button>
      </>,
      { duration: Number.POSITIVE_INFINITY },
    );
  }, silenceMs);
  return () => {
    clearTimeout(timer);
    if (toast) dismissToast(toast);
    return toast !== undefined;
  };
}
