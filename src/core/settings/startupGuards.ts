import { maskSecrets, messageOf } from '../text/mask';
import { PLATFORM } from './platform';
import { BACKEND_KEY, BACKEND_URL } from './settings';

type Handler = (error: any, isFatal?: boolean) => void;

interface ErrorHook {
  getGlobalHandler(): Handler | undefined;
  setGlobalHandler(handler: Handler): void;
}

/** A browser has one by name only: it hears the loader's own tries, and no uncaught error. */
const errorHook = () =>
  PLATFORM === 'web' ? undefined : (globalThis as { ErrorUtils?: ErrorHook }).ErrorUtils;

/** Writes uncaught errors to the console without secrets, then lets the platform treat them as ever. */
export function installGlobalErrorHandler() {
  const hook = errorHook();
  if (!hook) return;
  const installed = hook.getGlobalHandler();
  hook.setGlobalHandler((error, isFatal) => {
    console.error(`[Dav Orozo] [${isFatal ? 'FATAL' : 'ERROR'}] ${maskSecrets(messageOf(error))}`);
    if (isFatal && error?.stack) console.error('[Stack]', maskSecrets(String(error.stack)));
    installed?.(error, isFatal);
  });
}

/** Puts a crash-reporting service in front of the current handler. */
export function setProductionReporter(reporter: Handler) {
  const hook = errorHook();
  if (!hook) return;
  const installed = hook.getGlobalHandler();
  hook.setGlobalHandler((error, isFatal) => {
    try {
      reporter(error, isFatal);
    } catch {}
    installed?.(error, isFatal);
  });
}

/** Says which required settings are missing; the app starts all the same. */
export function validateEnv(
  settings = { EXPO_PUBLIC_BACKEND_URL: BACKEND_URL, EXPO_PUBLIC_BACKEND_KEY: BACKEND_KEY },
) {
  const missing = Object.entries(settings).filter(([, value]) => !value);
  if (missing.length === 0) return;
  console.error(
    [
      '[Dav Orozo] Missing required environment variables:',
      ...missing.map(([name]) => `  ${name}`),
      '',
      'Create a .env file at the project root. See .env.example for the required keys.',
    ].join('\n'),
  );
}
