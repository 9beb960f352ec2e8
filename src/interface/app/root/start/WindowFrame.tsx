import type { PropsWithChildren } from 'react';
import { ErrorBoundary } from 'react-error-boundary';
import { ConnectionGate } from '../gate/ConnectionGate';
import { CrashScreen } from './CrashScreen';
import { onRenderError } from './onRenderError';

/** What every window of the program stands in: its connection, and a screen for the case that drawing fails. */
export function WindowFrame({ children }: PropsWithChildren) {
  return (
    <ConnectionGate>
      <ErrorBoundary FallbackComponent={CrashScreen} onError={onRenderError}>
        {children}
      </ErrorBoundary>
    </ConnectionGate>
  );
}
