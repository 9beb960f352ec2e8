import { Button, CodeBlock, Heading, HelperText, PanelFrame } from '../../../ui';
import type { OperationResult } from './useOperationRun';

interface ResultBlockProps {
  result: OperationResult;
  /** What was filled in for it has changed. */
  isOutdated: boolean;
  onClear: () => void;
}

/** What came of a run, until the user has seen enough of it. */
export function ResultBlock({ result, isOutdated, onClear }: ResultBlockProps) {
  return (
    <section ref={bringIntoView} aria-label={result.title} className="flex flex-col gap-2">
      <div className="flex items-center justify-between">
        <Heading>{result.title}</Heading>
        <Button size="xs" onClick={onClear}>
          Clear
        </Button>
      </div>
      {isOutdated && <HelperText>This came of the last run. What stands above has changed since.</HelperText>}
      <PanelFrame className="max-h-72 overflow-auto bg-ground">
        <CodeBlock>{JSON.stringify(result.data, null, 2)}</CodeBlock>
      </PanelFrame>
    </section>
  );
}

/** It comes below the button, perhaps beyond the edge of the window. */
const bringIntoView = (section: HTMLElement | null) => section?.scrollIntoView?.({ block: 'nearest' });
