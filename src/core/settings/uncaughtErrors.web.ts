type Handler = (error: unknown, isFatal?: boolean) => void;

/** Browsers write uncaught errors to the console themselves. */
export function installGlobalErrorHandler() {}

/** Hands uncaught errors and unhandled promise rejections to `reporter`. */
export function setProductionReporter(reporter: Handler) {
  // Without an `error` it is a notice of the browser's own, or a script of another site.
  addEventListener('error', ({ error }) => error && reporter(error, true));
  addEventListener('unhandledrejection', ({ reason }) => reporter(reason, false));
}
