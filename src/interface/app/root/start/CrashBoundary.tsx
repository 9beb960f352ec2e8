import type { PropsWithChildren } from 'react';
import { ErrorBoundary } from 'react-error-boundary';
import { CrashScreen } from './CrashScreen';

/** Shows the crash screen when what stands in it cannot be drawn. The stores stand outside, so nothing in them is lost. */
export function CrashBoundary({ children }: PropsWithChildren) {
  return <ErrorBoundary FallbackComponent={CrashScreen}>{children}</ErrorBoundary>;
}
