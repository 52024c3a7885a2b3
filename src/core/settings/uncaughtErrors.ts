import { maskSecrets, messageOf } from '../text/mask';

type Handler = (error: any, isFatal?: boolean) => void;

interface ErrorHook {
  getGlobalHandler(): Handler | undefined;
  setGlobalHandler(handler: Handler): void;
}

interface NativeGlobals {
  ErrorUtils?: ErrorHook;
  HermesInternal?: {
    enablePromiseRejectionTracker?(options: {
      allRejections: boolean;
      onUnhandled: (id: number, error: unknown) => void;
    }): void;
  };
}

const phone = globalThis as NativeGlobals;

/** Runs a handler before the current one, which React Native needs to end the app after a fatal error. */
function addHandler(handler: Handler) {
  const hook = phone.ErrorUtils;
  if (!hook) return;
  const installed = hook.getGlobalHandler();
  hook.setGlobalHandler((error, isFatal) => {
    try {
      handler(error, isFatal);
    } catch {}
    installed?.(error, isFatal);
  });
}

/** Logs uncaught errors to the console, without secrets. */
export function installGlobalErrorHandler() {
  addHandler((error, isFatal) => {
    console.error(`[Dav Orozo] [${isFatal ? 'FATAL' : 'ERROR'}] ${maskSecrets(messageOf(error))}`);
    if (isFatal && error?.stack) console.error('[Stack]', maskSecrets(String(error.stack)));
  });
}

/** Passes uncaught errors and unhandled promise rejections to `reporter`. */
export function setProductionReporter(reporter: Handler) {
  addHandler(reporter);
  // React Native tracks unhandled rejections in development only.
  if (!__DEV__)
    phone.HermesInternal?.enablePromiseRejectionTracker?.({
      allRejections: true,
      onUnhandled: (_id, error) => reporter(error, false),
    });
}
