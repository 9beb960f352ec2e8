import type { PropsWithChildren } from 'react';
import { ConnectionGate } from '../gate/ConnectionGate';
import { CrashBoundary } from './CrashBoundary';

/** What every window of the program stands in: its connection, and a screen for the case that drawing fails. */
export function WindowFrame({ children }: PropsWithChildren) {
  return (
    <ConnectionGate>
      <CrashBoundary>{children}</CrashBoundary>
    </ConnectionGate>
  );
}
