import { Suspense } from 'react';
import { ErrorBoundary, type ErrorBoundaryProps } from './ErrorBoundary';

/** A section that may fail or load late without its screen noticing. */
export function SafeSection({ children, ...boundary }: Omit<ErrorBoundaryProps, 'inline'>) {
  return (
    <ErrorBoundary {...boundary} inline>
      <Suspense fallback={null}>{children}</Suspense>
    </ErrorBoundary>
  );
}
