import { useState } from 'react';
import { formatCount } from '../../../shared/text/countOf';
import { Button, Callout } from '../../ui';

const SHOWN_FAILURES = 5;

interface OutcomeSectionProps {
  /** Why not everything was done. */
  error?: string | undefined;
  /** In the order shown, such as "5 updated". */
  counts: readonly string[];
  /** What went wrong with single items, by the first of them; there may be more. */
  failures: readonly string[];
  failureCount: number;
}

/** How work on many items ended. */
export function OutcomeSection({ error, counts, failures, failureCount }: OutcomeSectionProps) {
  const [isWhole, setWhole] = useState(false);
  const shown = isWhole ? failures : failures.slice(0, SHOWN_FAILURES);
  return (
    <div ref={bringIntoView} role="status" className="flex scroll-my-4 flex-col gap-2">
      {error && <Callout tone="danger">{error}</Callout>}
      <p className="flex flex-wrap gap-x-4 font-medium text-normal tabular-nums">
        {counts.map(count => (
          <span key={count} className={/^[1-9].* failed$/.test(count) ? 'text-bad' : undefined}>
            {count}
          </span>
        ))}
      </p>
      {failures.length > 0 && (
        <ul className="text-bar wrap-anywhere">
          {shown.map(failure => (
            <li key={failure}>{failure}</li>
          ))}
          {failureCount > shown.length && (
            <li>
              {`...and ${formatCount(failureCount - shown.length)} more.`}
              {failures.length > shown.length && (
                <Button variant="link" size="xs" className="ml-2" onClick={() => setWhole(true)}>
                  Show more
                </Button>
              )}
            </li>
          )}
        </ul>
      )}
    </div>
  );
}

/** The user has waited for it, and it stands at the end of a long dialog. */
function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}
