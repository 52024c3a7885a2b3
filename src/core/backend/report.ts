/**
 * Stores an unexpected error in `client_errors`. Never throws. Its code loads with the first error, to keep
 * the initial bundle small.
 */
export function report(label: string, error: unknown, context?: Record<string, unknown>) {
  import('./errorReport')
    .then(({ reportUnexpected }) => reportUnexpected(label, error, context))
    .catch(() => {});
}
