type Handler = (error: unknown, isFatal?: boolean) => void;

/** Browsers log uncaught errors to the console themselves. */
export function installGlobalErrorHandler() {}

/** Passes uncaught errors and unhandled promise rejections to `reporter`. */
export function setProductionReporter(reporter: Handler) {
  // Events without an `error` come from the browser itself or from scripts of other sites.
  addEventListener('error', ({ error }) => error && reporter(error, true));
  addEventListener('unhandledrejection', ({ reason }) => reporter(reason, false));
}
