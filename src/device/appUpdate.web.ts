import { createSignal } from '../core/signal';

/** Matches the app's entry script. Other scripts may be called "index" too, but aren't deferred. */
const ENTRY_SCRIPT = /<script src="([^"]*\/index-[^"]*)" defer/;
const REQUEST_TIMEOUT_MS = 5000;

let isUpdateAvailable = false;
let pendingCheck: Promise<boolean> | undefined;
const changes = createSignal();

async function checkForUpdate() {
  if (isUpdateAvailable) return true;
  try {
    const page = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) });
    const latestScript = ENTRY_SCRIPT.exec(await page.text())?.[1];
    isUpdateAvailable =
      !!latestScript && [...document.scripts].every((script) => script.getAttribute('src') !== latestScript);
  } catch {}
  if (isUpdateAvailable) changes.emit();
  return isUpdateAvailable;
}

/**
 * Detects that the server has a newer release than the running page. The old release's files are no longer
 * available then.
 */
export const appUpdate = {
  isAvailable: () => isUpdateAvailable,
  watch: changes.watch,
  check() {
    pendingCheck ??= checkForUpdate().finally(() => {
      pendingCheck = undefined;
    });
    return pendingCheck;
  },
  install: () => location.reload(),
};
