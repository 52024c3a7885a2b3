/**
 * Sends an unexpected error to `client_errors`, for the developers. Returns at once and never throws.
 * The code that does it loads with the first error, to keep the initial bundle small.
 */
export function report(label: string, error: unknown, context?: Record<string, unknown>) {
  import('./errorReport')
    .then(({ reportUnexpected }) => reportUnexpected(label, error, context))
    .catch(() => {});
}
