import { Suspense } from 'react';
import { ErrorBoundary, type ErrorBoundaryProps } from './ErrorBoundary';

/** A section that may suspend or fail without affecting the rest of the screen. */
export function SafeSection({ children, ...boundary }: Omit<ErrorBoundaryProps, 'inline'>) {
  return (
    <ErrorBoundary {...boundary} inline>
      <Suspense fallback={null}>{children}</Suspense>
    </ErrorBoundary>
  );
}
