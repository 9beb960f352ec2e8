import TriangleAlert from 'lucide-react/icons/triangle-alert';
import type { ReactNode } from 'react';
import { ErrorBoundary, type FallbackProps } from 'react-error-boundary';
import { messageOf } from '../../../shared/text/causes';
import { Button } from '../actions/Button';
import { EmptyState } from './EmptyState';

interface PanelBoundaryProps {
  /** When one of them changes, what failed is drawn again. */
  resetKeys?: unknown[] | undefined;
  children: ReactNode;
}

/** Keeps a failure of what stands in it from taking the rest of the window along. */
export function PanelBoundary({ resetKeys = [], children }: PanelBoundaryProps) {
  return (
    <ErrorBoundary FallbackComponent={FailedPanel} resetKeys={resetKeys}>
      {children}
    </ErrorBoundary>
  );
}

function FailedPanel({ error, resetErrorBoundary }: FallbackProps) {
  return (
    <EmptyState
      role="alert"
      size="sm"
      className="min-w-0 flex-1 wrap-anywhere"
      icon={TriangleAlert}
      title="This part could not be shown"
      description={messageOf(error)}
      actions={
        <Button size="xs" onClick={resetErrorBoundary}>
          Try again
        </Button>
      }
    />
  );
}
