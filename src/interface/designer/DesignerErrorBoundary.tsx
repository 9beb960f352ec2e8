/*
 * Draws the designer inside an error boundary. When drawing throws, the active model is cleared
 * and a screen with the error's message takes over. Its button resets the boundary, which calls
 * showHome for the tab before the designer is drawn again.
 */
import { ErrorBoundary, type FallbackProps } from 'react-error-boundary';
import { messageOf } from '../../shared/text/causes';
import { Button, Callout } from '../ui';
import { clearActiveModel, showHome } from './model';
import { SingleTableDesigner, type SingleTableDesignerProps } from './SingleTableDesigner';

/** The designer, and what stands in its place when it cannot be drawn. */
export function DesignerErrorBoundary(props: SingleTableDesignerProps) {
  return (
    // The next designer would open the model that failed again.
    <ErrorBoundary
      FallbackComponent={CrashedDesigner}
      onReset={() => showHome(props.tabKey)}
      onError={clearActiveModel}
    >
      <SingleTableDesigner {...props} />
    </ErrorBoundary>
  );
}

/**
 * Errors thrown in event handlers or promises do not lead here by themselves, since React's
 * boundaries catch only what fails while drawing or in effects.
 */
function CrashedDesigner({ error, resetErrorBoundary }: FallbackProps) {
  return (
    <div role="alert" className="flex flex-col items-start gap-4 overflow-auto p-6">
      <Callout tone="danger" icon title="Whoops! Looks like Single-Table Designer crashed!">
        Error details below:
      </Callout>
      <pre className="max-h-80 w-full overflow-auto rounded-field bg-sunken p-3 font-code text-bar">
        {messageOf(error)}
      </pre>
      <Button onClick={resetErrorBoundary}>Reload designer</Button>
    </div>
  );
}
