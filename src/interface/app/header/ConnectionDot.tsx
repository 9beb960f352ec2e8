/*
 * Turns a connection state into a coloured dot with a text, which is both its accessible name and
 * its tooltip; the text is needed because failed and outdated have the same colour.
 */
import { classNames } from '../../ui';

export type ConnectionState = 'busy' | 'connected' | 'failed' | 'outdated' | 'unchecked';

/**
 * The Record type demands an entry for each state, so a new state does not compile without one.
 */
const looks: Record<ConnectionState, { text: string; color: string }> = {
  busy: { text: 'Connecting', color: 'bg-line-control animate-pulse' },
  connected: { text: 'Connected when items were last read', color: 'bg-good' },
  failed: { text: 'Connection error when items were last read', color: 'bg-bad' },
  outdated: { text: 'What is shown may be out of date', color: 'bg-bad' },
  unchecked: { text: 'Connection not checked', color: 'bg-line-control' },
};

export function ConnectionDot({ state }: { state: ConnectionState }) {
  const { text, color } = looks[state];
  return (
    <span role="img" aria-label={text} title={text} className={classNames('size-2 shrink-0 rounded-full', color)} />
  );
}
