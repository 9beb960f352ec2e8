import { notifyWarning } from '../../../state/Notifications';
import { pageStorage } from '../../../utils/pageStorage';
import { whenGivenUp } from '../../../utils/reloadPage';
import { typedTexts } from '../useTypedText';

/** The main window has started, and wants to know. */
const ASKED = 'asked';
const THERE = 'there';
/** A window has saved its text or given it up. */
const GONE = 'gone';

/** How long the windows have to answer. */
const PATIENCE = 1000;

/** In an item's own window: remembers that text was typed there, until the returned function is called. */
export function rememberItemWindowText(): () => void {
  const { itemWindowText } = pageStorage;
  const life = new AbortController();
  const hasText = () => typedTexts.getState() > 0;
  // Another window may have spoken for itself only. Once the program ends, there is no entry and nothing to answer.
  const answer = () => {
    if (hasText() && [ASKED, GONE].includes(itemWindowText.read() ?? '')) itemWindowText.write(THERE);
  };
  addEventListener('storage', answer, { signal: life.signal });
  const giveUp = () => {
    // The page still hears for a moment of others that go with it.
    life.abort();
    itemWindowText.write(GONE);
  };
  whenGivenUp(giveUp, life.signal);
  const stop = typedTexts.subscribe(() => itemWindowText.write(hasText() ? THERE : GONE));
  return () => {
    life.abort();
    stop();
  };
}

/** In the main window, when it starts: tells of such text when it is gone, which ended with the program. */
export function tellLostItemWindowText(): void {
  const { itemWindowText } = pageStorage;
  const wasThere = itemWindowText.read() === THERE;
  itemWindowText.write(ASKED);
  const tell = () => {
    if (itemWindowText.read() !== ASKED) return;
    notifyWarning("When Sorvanta was ended, it lost text that was typed in an item's own window but not saved.");
  };
  if (wasThere) setTimeout(tell, PATIENCE);
}
